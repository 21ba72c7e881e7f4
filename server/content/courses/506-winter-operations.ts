/*
 * Describes a seasonal course in two chapters, followed by a short test and a feedback form, with
 * no practice quizzes between them. The first chapter leaves out kind, while the second sets it to
 * 'slides' and has no sound. Both test questions draw on the chapters, one on the runway report
 * and one on frostbite. The form offers fixed choices and has no opens condition of its own.
 */
import type { Course } from '../course'

/**
 * The year of the season stands in the course name, in the intro of the first chapter and in the
 * name of the feedback form, so all three have to change together. The first test question rests
 * on the scale taught in the first section, where 6 is dry and 0 means that no aircraft lands:
 * 'Nobody lands there' is right for 0, and the wrong answer 'It is dry' belongs to the other end.
 */
export const winterOperations: Course = {
  id: 506,
  name: 'Winter Operations 2025',
  instructor: 'Joakim Lindqvist',
  validFor: [0, 'months'],
  chapters: [
    {
      name: '1. Snow on the runway',
      intro: '<p>What changed for the season of 2025.</p>',
      sound: { caption: 'A snow blower. It cannot hear you.', seconds: 30, hertz: 75 },
      sections: [
        {
          title: 'One report for every third',
          text: [
            'A runway is reported in three parts of equal length, from its lower-numbered end. For each of them the report gives a number from 6, which is dry, down to 0, on which no aircraft lands.',
          ],
          picture: 'runway-snow',
        },
        {
          title: 'Who measures',
          text: [
            'The runway inspector drives the full length and notes what covers it, how deep it is and how much of the surface it covers. Pilots add how the brakes felt.',
            'A report is old as soon as the snow goes on falling. It is made anew after every change that matters.',
          ],
        },
      ],
    },
    {
      name: '2. Working in the cold',
      intro: '<p>Frozen fingers make mistakes.</p>',
      kind: 'slides',
      sections: [
        {
          title: 'Twenty minutes',
          text: [
            'Below −10 °C nobody stays outside for more than twenty minutes without a break. Wind makes it colder: at 30 km/h, −10 °C feels like −20 °C.',
          ],
        },
        {
          title: 'Slower is faster',
          text: [
            'Brakes need three times the distance on packed snow. Stop ten metres before the aircraft, test the brakes, then go on at walking pace.',
          ],
        },
        {
          title: 'Look at each other',
          text: [
            'White spots on nose, ears and cheeks are the first sign of frostbite, and nobody sees their own. Go inside and warm them slowly. Do not rub.',
          ],
        },
      ],
    },
  ],
  tests: [
    {
      name: 'Winter test',
      passingScore: 6,
      questions: [
        {
          ask: 'A third of the runway is reported as 0. What does that mean?',
          right: 'Nobody lands there',
          wrong: ['It is dry', 'It has not been measured'],
        },
        {
          ask: 'You see a white spot on a colleague’s cheek. What do you do?',
          right: 'Take them inside to warm up slowly',
          wrong: ['Rub it with snow', 'Tell them after the shift'],
        },
      ],
    },
  ],
  feedback: [
    {
      name: 'Your view of Winter Operations 2025',
      items: [{ ask: 'Was your station well prepared?', choices: ['Yes', 'In part', 'No'] }],
      thanks: '<h2>Thank you</h2><p>See you next winter.</p>',
    },
  ],
}
