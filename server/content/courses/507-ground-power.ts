/*
 * Builds a course of two chapters, two practice quizzes, a test and a feedback form that is tied
 * to the test. From the import only after survives compiling, since Course is marked as a type.
 * That makes this module depend on '../course' at run time: after is called once, while the
 * literal is being built, and its result is stored in the form's opens. The rest is fixed data, in
 * which the chapters teach the order of steps that the practice and test questions ask for.
 */
import { after, type Course } from '../course'

/**
 * The text given to after equals the name of the test letter by letter, so renaming the test means
 * changing both. The first practice starts with an entry that has only ask, a page to read without
 * answers, so three entries hold two questions to answer. The second practice has an empty
 * questions array, and code that walks through quizzes meets a length of zero there. The 400 in
 * the first sound is the same 400 hertz that the section gives for the current, and the caption
 * says so; the three belong together.
 */
export const groundPower: Course = {
  id: 507,
  name: 'Ground Power and Air Start',
  instructor: 'Desmond Achterberg',
  validFor: [30, 'days'],
  chapters: [
    {
      name: '1. Connecting ground power',
      intro: '<p>Dry hands, dry plug, power off first.</p>',
      sound: {
        caption: 'A ground power unit under load: the hum is the frequency of its current.',
        seconds: 35,
        hertz: 400,
      },
      sections: [
        {
          title: 'Why aircraft need a cable',
          text: [
            'With its engines off, an aircraft has power from its batteries for about half an hour. A ground power unit takes over: 115 volts at 400 hertz, up to 90 kilowatts. That is enough to kill.',
          ],
          picture: 'ground-power',
        },
        {
          title: 'Before you connect',
          text: ['Look at cable and plug each time. One fault is enough to leave it alone.'],
          points: [
            'No cuts, no bare wire',
            'No burnt or bent contacts',
            'No water in the plug',
            'The unit is switched off',
          ],
        },
        {
          title: 'Connecting and disconnecting',
          text: [
            'Push the plug in fully, hang the cable into its strap, step back and only then switch on. A light beside the socket tells that the aircraft accepts the power.',
            'The way back is the same in reverse: ask the cockpit, switch off, wait for the light to go out, pull at the plug and never at the cable.',
          ],
        },
      ],
    },
    {
      name: '2. Starting with air',
      intro: '<p>When the aircraft cannot start its engines by itself.</p>',
      kind: 'slides',
      sound: { caption: 'An air start unit at full flow.', seconds: 52, hertz: 300 },
      sections: [
        {
          title: 'Air instead of the small engine',
          text: [
            'A small engine in the tail normally gives the air that turns the big ones. When it is out of order, an air start unit does it through a hose.',
          ],
        },
        {
          title: 'The hose',
          text: [
            'The air is 200 °C hot and under pressure. A hose that comes loose strikes like a whip. Lay it without bends, check both couplings and stand clear of it while air flows.',
          ],
        },
        {
          title: 'Leaving a running engine',
          text: [
            'The engine that was started is running while you disconnect. Walk in and out only by the way that the manual shows for this type, and only after the sign from the headset operator.',
          ],
          picture: 'danger-zones',
        },
      ],
    },
  ],
  practices: [
    {
      name: 'Cables and hoses',
      passingScore: 5,
      questions: [
        { ask: 'The next questions show situations from real shifts. Take your time: practice has no clock.' },
        {
          ask: 'The plug of the ground power cable is wet. What do you do?',
          right: 'Do not use it, and have it dried and checked',
          wrong: ['Shake it and connect it', 'Connect it with gloves on'],
          because: 'Water leads the current to where your hand is.',
        },
        {
          ask: 'Where do you stand while air flows through the start hose?',
          right: 'Clear of the hose, beside the unit',
          wrong: ['On the hose, to hold it down', 'At the coupling, to listen for leaks'],
          because: 'Nobody can hold a hose that comes loose.',
        },
      ],
    },
    // Its author has not written any yet.
    { name: 'Signs from the headset operator', passingScore: 5, questions: [] },
  ],
  tests: [
    {
      name: 'Ground power test',
      passingScore: 6,
      questions: [
        {
          ask: 'What comes first when you disconnect ground power?',
          right: 'Ask the cockpit',
          wrong: ['Pull the plug', 'Drive the unit away'],
        },
        {
          ask: 'When do you switch the unit on?',
          right: 'When the plug is fully in and you have stepped back',
          wrong: ['Before you connect the plug', 'While you push the plug in'],
        },
      ],
    },
  ],
  feedback: [
    {
      name: 'Your view of Ground Power and Air Start',
      opens: after('Ground power test'),
      items: [
        { ask: 'Which equipment do you use at your station?', answer: 'textfield' },
        { ask: 'What was missing in this course?', answer: 'textarea' },
      ],
      thanks: '<h2>Thank you</h2><p>We will answer if you asked something.</p>',
    },
  ],
}
