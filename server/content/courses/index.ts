import type { Course } from '../course'
import { rampSafety } from './501-ramp-safety'
import { fireSafety } from './503-fire-safety'

export const courses: Course[] = [
  rampSafety,
  {
    id: 502,
    name: 'Dangerous Goods Awareness',
    instructor: 'Joakim Lindqvist',
    validFor: [6, 'weeks'],
    isDownloadRefused: true,
    chapters: [
      {
        name: '1. Nine classes of danger',
        intro: '<p>What the labels say, and what they do not.</p>',
        size: 2_760_000,
      },
      { name: '2. Lithium batteries', intro: '<p>Small, everywhere, and hard to put out.</p>', size: 2_140_000 },
    ],
  },
  fireSafety,
  {
    id: 504,
    name: 'De-icing Check',
    instructor: 'Joakim Lindqvist',
    validFor: [4, 'weeks'],
    isSingleActivity: true,
    tests: [
      {
        name: 'De-icing Check',
        passingScore: 7,
        questions: [
          {
            ask: 'How much ice may remain on a wing?',
            right: 'None',
            wrong: ['A film that can be seen through', 'As much as melts during taxiing'],
          },
          {
            ask: 'What is the holdover time?',
            right: 'The time for which the fluid keeps new ice away',
            wrong: ['The time that the spraying takes', 'The time until the fluid has dried'],
          },
          {
            ask: 'Where must no fluid be sprayed?',
            right: 'Into engines, probes and open doors',
            wrong: ['Onto the tail', 'Onto the upper side of the wings'],
          },
        ],
      },
    ],
  },
  {
    id: 505,
    name: 'Passenger Assistance',
    instructor: 'Aurélie Fontaine',
    validFor: [2, 'months'],
    chapters: [
      {
        name: '1. Ask before you help',
        intro: '<p>People know best what they need. How to find out in one sentence.</p>',
        size: 1_880_000,
      },
      {
        name: '2. From the kerb to the seat',
        intro: '<p>Wheelchairs, lifts and the narrow aisle.</p>',
        size: 3_310_000,
      },
    ],
    practices: [
      {
        name: 'At the gate',
        passingScore: 5,
        questions: [
          {
            ask: 'A passenger in a wheelchair travels with a friend. To whom do you speak?',
            right: 'To the passenger',
            wrong: ['To the friend', 'To the cabin crew'],
            because: 'Whoever travels decides. Speak to the passenger, at eye level if you can.',
          },
          {
            ask: 'You guide a blind passenger. Who holds whom?',
            right: 'The passenger takes your arm',
            wrong: ['You take the passenger by the hand', 'You push gently from behind'],
            because: 'On your arm the passenger feels steps and turns half a step ahead.',
          },
        ],
      },
    ],
    tests: [
      {
        name: 'Assistance test',
        passingScore: 5,
        questions: [
          {
            ask: 'When do passengers who need assistance board?',
            right: 'Before all others',
            wrong: ['After all others', 'With their row'],
          },
          {
            ask: 'An electric wheelchair goes into the hold. What about its battery?',
            right: 'It is secured as the airline has approved it',
            wrong: ['It is charged first', 'Nothing: batteries are harmless'],
          },
        ],
      },
    ],
  },
  {
    id: 506,
    name: 'Winter Operations 2025',
    instructor: 'Joakim Lindqvist',
    validFor: [0, 'months'],
    chapters: [
      { name: '1. Snow on the runway', intro: '<p>What changed for the season of 2025.</p>', size: 1_450_000 },
    ],
  },
  {
    id: 507,
    name: 'Ground Power and Air Start',
    instructor: 'Desmond Achterberg',
    validFor: [30, 'days'],
    chapters: [
      { name: '1. Connecting ground power', intro: '<p>Dry hands, dry plug, power off first.</p>', size: 1_620_000 },
      {
        name: '2. Starting with air',
        intro: '<p>When the aircraft cannot start its engines by itself.</p>',
        size: 2_390_000,
      },
    ],
  },
  {
    id: 508,
    name: 'Tow Tractor Licence',
    instructor: 'Desmond Achterberg',
    validFor: [6, 'months'],
    isLearningFirst: true,
    chapters: [
      {
        name: '1. The tractor and its tow bar',
        intro: '<p>Shear pins, and why they are meant to break.</p>',
        size: 2_280_000,
      },
      { name: '2. The push', intro: '<p>Slowly, and never past the turn limit.</p>', size: 3_480_000 },
    ],
    tests: [
      {
        name: 'Licence test',
        passingScore: 8,
        questions: [
          {
            ask: 'What has to be in place before the tractor pushes?',
            right: 'The steering bypass pin',
            wrong: ['The wheel chocks', 'The passenger stairs'],
          },
          {
            ask: 'You lose contact with the cockpit during the push. What do you do?',
            right: 'Stop',
            wrong: ['Push on to the taxi line', 'Sound the horn and go on'],
          },
        ],
      },
    ],
  },
  {
    id: 135,
    name: 'Loading and Weight Balance',
    instructor: 'Marta Echeverría',
    validFor: [3, 'months'],
    chapters: [
      {
        name: '1. Overview: why balance matters',
        intro: '<p>An aircraft is a pair of scales with wings.</p>',
        size: 2_050_000,
      },
      {
        name: '2. Overview: holds and positions',
        intro: '<p>What stands where, and how it is written down.</p>',
        size: 1_370_000,
      },
      {
        name: '3. Procedure: reading the loading instruction',
        intro: '<p>Line by line, from the nose to the tail.</p>',
        size: 2_640_000,
      },
      {
        name: '4. Procedure: the last-minute change',
        intro: '<p>One more bag: who has to know, and when it is too late.</p>',
        size: 2_930_000,
      },
    ],
  },
]
