/*
 * Holds a whole course as one literal: two chapters to read, three practice quizzes and a closing
 * test. The chapters teach in sections of paragraphs, some with a list of points or the name of a
 * picture, and the quizzes then ask with one right and two wrong answers per question. Practice
 * questions also carry a because, which gives the reason for the right answer, while the test
 * questions leave it out. Several facts stand both in a section and in a question, so a change to
 * one of them needs the same change in the other.
 */
import type { Course } from '../course'

/**
 * The chair's return shows how text and quiz depend on each other: the last section says it waits
 * at the aircraft door and not at the baggage belt, and the test takes the first as right and the
 * second as wrong. Only the practice 'In the cabin' has an opens condition, a single check that
 * the profile's department contains 'Cabin', so that word has to fit the department names in use.
 * The text of 'Moving to the seat' ends in a colon and needs its points after it. Chapter names
 * include their own number, so reordering chapters means renaming them.
 */
export const passengerAssistance: Course = {
  id: 505,
  name: 'Passenger Assistance',
  instructor: 'Aurélie Fontaine',
  validFor: [2, 'months'],
  chapters: [
    {
      name: '1. Ask before you help',
      intro: '<p>People know best what they need. How to find out in one sentence.</p>',
      sound: { caption: 'A busy terminal. Hearing aids make all of it louder.', seconds: 40, hertz: 90 },
      sections: [
        {
          title: 'One sentence',
          text: [
            '“How can I help you?” is all it takes. It leaves the decision with the person who travels, and it works for everybody.',
            'Wait for the answer. Somebody who needs ten seconds to speak needs ten seconds, not a guess.',
          ],
        },
        {
          title: 'Speak to the passenger',
          text: [
            'Whoever travels with a companion, an interpreter or a dog is still the one you speak to. Sit or bend down when you talk to somebody in a wheelchair for longer than a moment.',
            'A wheelchair is part of its owner’s body space. Do not lean on it, and never push it without being asked.',
          ],
        },
        {
          title: 'What you cannot see',
          text: [
            'Four of five disabilities are invisible. Take the word of the passenger, and do not ask for a reason.',
          ],
          points: [
            'Hard of hearing: face the person, and write down gates and times',
            'Blind: say who you are, and say when you leave',
            'Autistic: tell in advance what will happen next',
            'Dementia: stay calm, one question at a time',
          ],
        },
      ],
    },
    {
      name: '2. From the kerb to the seat',
      intro: '<p>Wheelchairs, lifts and the narrow aisle.</p>',
      sound: {
        caption: 'The warning of a lift vehicle while its platform moves.',
        seconds: 74,
        hertz: 980,
        beeps: true,
      },
      sections: [
        {
          title: 'One way, many hands',
          text: [
            'Between the kerb and the seat a passenger may meet six people of four companies. The way feels short when each of them knows what the one before has been told.',
            'Hand over by name: “This is Mr Okafor. He walks a few steps, and his own chair goes into the hold.”',
          ],
        },
        {
          title: 'The aisle chair',
          text: [
            'Aircraft aisles are about half a metre wide, too narrow for most wheelchairs. The last metres are made on an aisle chair.',
            'Fasten both belts, tell the passenger before each movement and go backwards into the cabin, so that you face each other.',
          ],
          picture: 'aisle-chair',
        },
        {
          title: 'Moving to the seat',
          text: ['Only trained people lift, and always two. Before you begin:'],
          points: [
            'Ask how the passenger is used to being moved',
            'Raise the armrest and lock the wheels',
            'Agree on a word for “now”',
            'Lift from your knees, not from your back',
          ],
        },
        {
          title: 'The passenger’s own chair',
          text: [
            'For its owner a broken wheelchair is what two broken legs are for you. Note how it folds, take off what can fall off and keep the parts together in one labelled bag.',
            'The chair goes in last and comes out first. It waits at the door of the aircraft, not at the baggage belt.',
          ],
        },
      ],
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
    {
      name: 'On the way',
      passingScore: 5,
      questions: [
        {
          ask: 'Which way round does an aisle chair go into the cabin?',
          right: 'Backwards, so that you and the passenger face each other',
          wrong: ['Forwards, as fast as possible', 'Sideways'],
          because: 'You see how the passenger is, and the passenger sees you.',
        },
        {
          ask: 'The gate has changed. How do you tell a passenger who is hard of hearing?',
          right: 'Face to face, and in writing',
          wrong: ['Through the loudspeaker, twice', 'By shouting'],
          because: 'Shouting distorts the mouth and makes lip-reading harder.',
        },
      ],
    },
    {
      name: 'In the cabin',
      opens: { op: '&', c: [{ type: 'profile', sf: 'department', op: 'contains', v: 'Cabin' }] },
      passingScore: 5,
      questions: [
        {
          ask: 'Where does an assistance dog travel?',
          right: 'On the floor in front of its owner',
          wrong: ['In the hold', 'On the seat beside its owner'],
          because: 'It is at work, and must not block an exit.',
        },
        {
          ask: 'Who must not sit in the row of an emergency exit?',
          right: 'Whoever could not open it or would need help to get out',
          wrong: ['Whoever has paid less', 'Whoever wears glasses'],
          because: 'In an emergency the people in this row open the exit.',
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
        {
          ask: 'Where does a passenger get their own wheelchair back?',
          right: 'At the door of the aircraft',
          wrong: ['At the baggage belt', 'At the kerb'],
        },
      ],
    },
  ],
}
