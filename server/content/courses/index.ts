import type { Course } from '../course'
import { rampSafety } from './501-ramp-safety'
import { baggageLoading } from './503-baggage-loading'

export const courses: Course[] = [
  rampSafety,
  {
    id: 502,
    name: 'Aircraft De-icing',
    instructor: 'Joakim Lindqvist',
    validFor: [6, 'weeks'],
    isDownloadRefused: true,
    chapters: [
      {
        name: '1. Why ice is dangerous',
        intro: '<p>A film like sandpaper costs a third of the lift.</p>',
        size: 2_050_000,
      },
      {
        name: '2. Fluids and holdover times',
        intro: '<p>Which fluid lasts how long in which weather.</p>',
        size: 2_640_000,
      },
    ],
  },
  baggageLoading,
  {
    id: 504,
    name: 'Security Awareness Check',
    instructor: 'Tomasz Wieczorek',
    validFor: [4, 'weeks'],
    isSingleActivity: true,
    tests: [
      {
        name: 'Security Awareness Check',
        passingScore: 7,
        questions: [
          {
            ask: 'Somebody without a badge follows you through a staff door. What do you do?',
            right: 'Stop, ask for the badge, and call security if there is none',
            wrong: ['Hold the door open', 'Walk on and close your eyes to it'],
          },
          {
            ask: 'You find a bag that nobody claims. What do you do?',
            right: 'Leave it untouched, keep people away and report it',
            wrong: ['Open it to find a name', 'Carry it to lost property'],
          },
          {
            ask: 'May you lend your badge to a colleague for five minutes?',
            right: 'No, never',
            wrong: ['Yes, if you know the colleague well', 'Yes, if the supervisor is at lunch'],
          },
        ],
      },
    ],
  },
  {
    id: 505,
    name: 'Aircraft Marshalling',
    instructor: 'Aurélie Fontaine',
    validFor: [2, 'months'],
    chapters: [
      { name: '1. The signals', intro: '<p>Eleven signals that every pilot knows.</p>', size: 3_310_000 },
      {
        name: '2. Marshalling at night',
        intro: '<p>Wands, light and the colour of the background.</p>',
        size: 1_880_000,
      },
    ],
    practices: [
      {
        name: 'Know the signals',
        passingScore: 8,
        questions: [
          {
            ask: 'Arms crossed above the head mean',
            right: 'stop',
            wrong: ['turn left', 'engines off', 'come ahead'],
            because: 'Crossed slowly: a normal stop. Crossed quickly: stop at once.',
          },
          {
            ask: 'One hand drawn across the throat means',
            right: 'cut engines',
            wrong: ['emergency on board', 'slow down'],
            because: 'Give it only when the aircraft has come to its final stop.',
          },
        ],
      },
    ],
    tests: [
      {
        name: 'Marshalling test',
        passingScore: 8,
        questions: [
          {
            ask: 'The pilot no longer sees you. What does the pilot do?',
            right: 'Stops the aircraft',
            wrong: ['Follows the yellow line', 'Calls the tower and goes on'],
          },
          {
            ask: 'Where do you stand?',
            right: 'In front of the aircraft, in full view of the pilot on the left seat',
            wrong: ['Beside the nose wheel', 'Under the left wing tip'],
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
    chapters: [{ name: '1. Snow on the stand', intro: '<p>What changed for the season of 2025.</p>', size: 1_450_000 }],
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
    name: 'Dangerous Goods by Air',
    instructor: 'Rowena Salazar',
    validFor: [6, 'months'],
    isLearningFirst: true,
    chapters: [
      {
        name: '1. Nine classes of danger',
        intro: '<p>What the labels say, and what they do not.</p>',
        size: 2_760_000,
      },
      { name: '2. Lithium batteries', intro: '<p>Small, everywhere, and hard to put out.</p>', size: 2_140_000 },
    ],
    tests: [
      {
        name: 'Dangerous Goods test',
        passingScore: 8,
        questions: [
          {
            ask: 'Which label stands for flammable liquids?',
            right: 'A flame on red',
            wrong: ['A skull on white', 'A flame on green', 'A cylinder on green'],
          },
          {
            ask: 'A package that carries a hazard label leaks. What do you do?',
            right: 'Do not touch it, keep others away and report it',
            wrong: ['Wipe it dry and load it', 'Turn it so that the leak is on top'],
          },
        ],
      },
    ],
  },
  {
    id: 135,
    name: 'Pushback and Towing',
    instructor: 'Desmond Achterberg',
    validFor: [3, 'months'],
    chapters: [
      { name: '1. Overview: tugs and tow bars', intro: '<p>Which tug moves which aircraft.</p>', size: 2_280_000 },
      { name: '2. Overview: who speaks to whom', intro: '<p>Cockpit, tower, driver, walker.</p>', size: 1_370_000 },
      {
        name: '3. Procedure: before the push',
        intro: '<p>Bypass pin, doors, area: in this order.</p>',
        size: 2_930_000,
      },
      {
        name: '4. Procedure: the push itself',
        intro: '<p>Slowly, and never past the turn limit.</p>',
        size: 3_480_000,
      },
    ],
  },
]
