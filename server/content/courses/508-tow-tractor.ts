/*
 * Sets out a licence course: two chapters, three practice quizzes, a test and a feedback form. The
 * first chapter covers the equipment and how to connect it, the second the push itself, and the
 * first two practices follow the same division. Practice questions explain their right answer in
 * because, and the test questions do not. One practice stays tied to a point in time, which is
 * worked out when the module loads. The form mixes two sorts of item, one with fixed choices and
 * one with a text field.
 */
import type { Course } from '../course'

/**
 * Date.UTC counts months from 0, so the 0 in 'Electric tractors' is January, and the moment is
 * midnight in UTC, not at the station. It returns milliseconds; dividing by 1000 gives the seconds
 * that the condition holds, here 1831075200. The points under 'Connecting' are a sequence, not a
 * loose list: the bypass pin comes first and the chocks go last. A practice question and a test
 * question rely on that order, so moving a point would make their answers wrong. The sound of the
 * second chapter sets beeps, because its caption describes a warning tone.
 */
export const towTractor: Course = {
  id: 508,
  name: 'Tow Tractor Licence',
  instructor: 'Desmond Achterberg',
  validFor: [6, 'months'],
  isLearningFirst: true,
  chapters: [
    {
      name: '1. The tractor and its tow bar',
      intro: '<p>Shear pins, and why they are meant to break.</p>',
      sound: { caption: 'A tractor at idle. Its weight is its strength.', seconds: 49, hertz: 55 },
      sections: [
        {
          title: 'Weight pulls weight',
          text: [
            'A tractor for large aircraft weighs up to 70 tonnes. It needs this weight, not its engine, to hold 300 tonnes on a wet slope.',
            'Before each shift: tyres, brakes, lights, horn, radio and the fire extinguisher. A tractor with a fault stays where it is.',
          ],
        },
        {
          title: 'The bar and its pins',
          text: [
            'The tow bar joins the tractor to the nose gear. Its shear pins are the weakest part on purpose: when the forces grow too high, they break and save the gear.',
            'A broken pin is replaced by a pin of the same type. A bolt from the toolbox does not break, and that is just the trouble.',
          ],
          picture: 'tow-bar',
        },
        {
          title: 'Connecting',
          text: ['Always in this order, and always with the chocks in place:'],
          points: [
            'The steering bypass pin goes in',
            'The bar is joined to the aircraft',
            'The tractor comes up slowly and takes the bar',
            'The chocks are removed last',
          ],
        },
      ],
    },
    {
      name: '2. The push',
      intro: '<p>Slowly, and never past the turn limit.</p>',
      kind: 'slides',
      sound: {
        caption: 'The warning tone of the tractor when the turn limit is near.',
        seconds: 78,
        hertz: 1200,
        beeps: true,
      },
      sections: [
        {
          title: 'Who speaks',
          text: [
            'The headset operator speaks with the cockpit, and the driver follows the headset operator. No contact means: stop.',
          ],
        },
        {
          title: 'The turn limit',
          text: [
            'Red lines on the nose gear door show how far the bar may turn. Beyond them the gear is damaged, often without any sign outside.',
          ],
          picture: 'turn-limit',
        },
        {
          title: 'Wings and tail',
          text: [
            'You sit where you see neither the wing tips nor the tail. Where space is short, a walker goes at each tip and stops you with crossed arms.',
          ],
        },
        {
          title: 'At the end',
          text: [
            'Straighten the nose wheel, stop gently and wait for “brakes set”. Only then disconnect, pull the bypass pin and show it to the cockpit.',
          ],
        },
      ],
    },
  ],
  practices: [
    {
      name: 'Before the push',
      passingScore: 5,
      questions: [
        {
          ask: 'A shear pin has broken and there is no spare. What do you do?',
          right: 'Take another tow bar',
          wrong: ['Use a steel bolt of the same size', 'Push without it, slowly'],
          because: 'A bolt that does not break passes the force on to the nose gear.',
        },
        {
          ask: 'When are the chocks removed?',
          right: 'When the tractor holds the aircraft by the bar',
          wrong: ['Before the bar is joined', 'When the engines run'],
          because: 'Something has to hold the aircraft at every moment.',
        },
      ],
    },
    {
      name: 'During the push',
      passingScore: 5,
      questions: [
        {
          ask: 'A wing walker crosses both arms above the head. What does it mean?',
          right: 'Stop at once',
          wrong: ['Turn left', 'Everything is clear'],
          because: 'Crossed arms mean “stop” to every driver and pilot in the world.',
        },
      ],
    },
    {
      name: 'Electric tractors',
      // They arrive at the stations in January 2028.
      opens: { op: '&', c: [{ type: 'date', d: '>=', t: Date.UTC(2028, 0, 10) / 1000 }] },
      passingScore: 5,
      questions: [
        {
          ask: 'How do you know that an electric tractor is switched on?',
          right: 'By the green light on its roof',
          wrong: ['By its sound', 'By its warmth'],
          because: 'It makes no sound until it moves.',
        },
      ],
    },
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
        {
          ask: 'The bar has gone past the red line for a moment. Nothing can be seen. What now?',
          right: 'Stop and report it: the gear has to be inspected',
          wrong: ['Go on, since nothing can be seen', 'Mention it at the next service'],
        },
      ],
    },
  ],
  feedback: [
    {
      name: 'Your view of Tow Tractor Licence',
      items: [
        { ask: 'Did the course prepare you for your first push?', choices: ['Yes', 'In part', 'No'] },
        { ask: 'Which tractor do you drive?', answer: 'textfield' },
      ],
      thanks: '<h2>Thank you</h2><p>Drive safely.</p>',
    },
  ],
}
