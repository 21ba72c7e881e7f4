/*
 * Defines a course on fighting small fires and leaving a building or an aircraft, with two tests
 * that build on each other. The first test has no opening condition; the second, for fire wardens,
 * names the first and asks for a minimum grade in it. That link is a plain string inside the data,
 * and no helper function is called to make it. The chapters prepare the practice and the first
 * test, while the warden test turns to duties such as searching a floor and looking after
 * extinguishers.
 */
import type { Course } from '../course'

/**
 * The warden test's condition finds its target by the text 'Fire and evacuation test', so that
 * test cannot be renamed without changing activity as well. Its min of 75 and the first test's
 * passingScore of 7 are separate numbers: altering one leaves the other as it was. Only the warden
 * test has a time limit, 600 seconds for four questions or 150 for each. The sum in 'Bags stay'
 * must keep adding up if edited: thirty bags at two seconds are sixty seconds, out of the ninety
 * named earlier in that chapter. Spoken orders use curly quotation marks, which need no escaping
 * inside these single-quoted strings.
 */
export const fireSafety: Course = {
  id: 503,
  name: 'Fire Extinguishers and Evacuation',
  instructor: 'Rowena Salazar',
  validFor: [8, 'weeks'],
  chapters: [
    {
      name: '1. How a fire lives',
      intro: '<p>Heat, fuel and air: take one away, and the fire ends.</p>',
      kind: 'slides',
      sound: { caption: 'A smoke detector. It is meant to be unpleasant.', seconds: 46, hertz: 3100, beeps: true },
      sections: [
        {
          title: 'Three things, or no fire',
          text: [
            'A fire needs heat, fuel and air at the same time. Every way to put it out takes away one of the three: water cools, foam and blankets keep off the air, a closed valve ends the fuel.',
          ],
          picture: 'fire-triangle',
        },
        {
          title: 'The first three minutes',
          text: [
            'A waste bin burns as high as a person after one minute. After three minutes the room is so hot that everything in it catches fire at once.',
            'A small fire is one that you can still look down on. That is the only one you fight.',
          ],
        },
        {
          title: 'Smoke kills first',
          text: [
            'Most people who die in fires are never touched by a flame. A few breaths of smoke are enough to lose consciousness.',
            'Smoke rises. The last good air is near the floor, and it is there that you find the way out.',
          ],
        },
      ],
    },
    {
      name: '2. Which extinguisher for which fire',
      intro: '<p>Water, foam, powder and carbon dioxide, and the fires that each of them makes worse.</p>',
      kind: 'slides',
      sound: { caption: 'A carbon dioxide extinguisher. The noise startles: expect it.', seconds: 58, hertz: 60 },
      sections: [
        {
          title: 'Four kinds',
          text: [
            'The colour or the writing on the cylinder tells you what is in it. Know the one next to your workplace before you need it.',
          ],
          picture: 'extinguishers',
        },
        {
          title: 'What it is good for',
          text: ['The wrong one can make it worse.'],
          points: [
            'Water: paper, wood, textiles. Never on burning fat or on electrical equipment',
            'Foam: liquids such as fuel, and solid things, too',
            'Powder: nearly everything, but it takes your sight and ruins electronics',
            'Carbon dioxide: electrical equipment. In small rooms it takes your breath as well',
          ],
        },
        {
          title: 'Pull, aim, squeeze, sweep',
          text: ['Stand two or three metres away, with the way out behind you.'],
          points: [
            'Pull the pin',
            'Aim at the base of the flames',
            'Squeeze the handle in short bursts',
            'Sweep from side to side, from the front to the back',
          ],
        },
        {
          title: 'One try',
          text: [
            'A hand-held extinguisher lasts for ten to thirty seconds. If the fire is still there afterwards, leave, close the door and do not lock it.',
            'Never turn your back on a fire that seems to be out. Wait for the fire service: it decides when it is over.',
          ],
        },
      ],
    },
    {
      name: '3. Getting everybody out',
      intro: '<p>Ninety seconds, half of the exits, all of the people.</p>',
      kind: 'slides',
      sound: { caption: 'The evacuation signal in the cabin.', seconds: 72, hertz: 660, beeps: true },
      sections: [
        {
          title: 'Ninety seconds',
          text: [
            'Every type of airliner has to prove that a full cabin can be left within 90 seconds, in the dark and with half of the exits blocked. It works when people go to the nearest open exit, which may be behind them.',
          ],
          picture: 'exits',
        },
        {
          title: 'Look before you open',
          text: [
            'Before an exit is opened, somebody looks through its window. Fire, water or debris outside: the exit stays shut, and people are sent to another one.',
            'Say it in few words and loudly: “Exit blocked! Go back!”',
          ],
        },
        {
          title: 'Bags stay',
          text: [
            'One bag in the aisle costs two seconds. Thirty bags cost a minute that nobody has. Heels and sharp things tear the slide.',
            'Give orders, not explanations: “Leave everything! Jump!”',
          ],
        },
        {
          title: 'Outside',
          text: ['The slide is not the end of the way.'],
          points: [
            'Lead people away from the aircraft, upwind',
            'Keep the road free for the fire engines',
            'Gather at the assembly point and count',
            'Nobody goes back, whatever was left behind',
          ],
        },
      ],
    },
  ],
  practices: [
    {
      name: 'Choosing the extinguisher',
      passingScore: 6,
      questions: [
        {
          ask: 'The control box of a belt loader is burning. What do you take?',
          right: 'Carbon dioxide',
          wrong: ['Water', 'Foam', 'A wet blanket'],
          because: 'Water and foam conduct electricity. Carbon dioxide does not, and leaves nothing behind.',
        },
        {
          ask: 'Where do you aim?',
          right: 'At the base of the flames',
          wrong: ['At the top of the flames', 'Into the smoke', 'At the floor in front of you'],
          because: 'The fuel burns at the base. Whoever aims at the flames empties the extinguisher into the air.',
        },
        {
          ask: 'How long does a hand-held extinguisher last?',
          right: 'Ten to thirty seconds',
          wrong: ['Two minutes', 'Five minutes', 'Until the fire is out'],
          because: 'That is one try. If the fire is still there afterwards, leave and close the door.',
        },
      ],
    },
  ],
  tests: [
    {
      name: 'Fire and evacuation test',
      passingScore: 7,
      questions: [
        {
          ask: 'You discover a fire. What comes first?',
          right: 'Warn the people around you and raise the alarm',
          wrong: ['Look for an extinguisher', 'Finish what you are doing', 'Open the windows'],
        },
        {
          ask: 'The corridor is full of smoke. How do you move?',
          right: 'Low, close to the floor, with a hand on the wall',
          wrong: ['Upright and fast', 'Backwards, facing the smoke'],
        },
        {
          ask: 'A passenger wants to take a suitcase down the slide. What do you do?',
          right: 'The suitcase stays, the passenger goes',
          wrong: ['Let it pass if it is small', 'Throw it down first'],
        },
        {
          ask: 'Everybody is outside. Where do they go?',
          right: 'To the assembly point, upwind of the aircraft, where they are counted',
          wrong: ['Back to the gate', 'Under the wing, out of the rain'],
        },
      ],
    },
    {
      name: 'Fire warden test',
      opens: { op: '&', c: [{ type: 'grade', activity: 'Fire and evacuation test', min: 75 }] },
      passingScore: 8,
      timeLimitSeconds: 600,
      questions: [
        {
          ask: 'You are the warden of a floor. When do you leave it?',
          right: 'After a look into every room, as long as the way out is free of smoke',
          wrong: ['First, to show the way', 'Only when the fire service has arrived'],
        },
        {
          ask: 'Somebody in a wheelchair cannot use the stairs. Where do you take them?',
          right: 'To the refuge at the staircase, and you tell the fire service where they are',
          wrong: ['Into the lift', 'Back to their desk, behind a closed door'],
        },
        {
          ask: 'The count at the assembly point is one short. What do you do?',
          right: 'Tell the fire service who is missing and where they were last seen',
          wrong: ['Go back in and search', 'Wait until the person calls'],
        },
        {
          ask: 'How often do you check that the extinguishers of your floor are in place?',
          right: 'Every month',
          wrong: ['Every five years', 'After a fire'],
        },
      ],
    },
  ],
  feedback: [
    {
      name: 'Your view of Fire Extinguishers and Evacuation',
      items: [
        { ask: 'How clear were the explanations?', choices: ['Very clear', 'Clear', 'Unclear'] },
        { ask: 'What would you like to practise with a real extinguisher?', answer: 'textfield' },
      ],
      thanks: '<h2>Thank you</h2><p>Have a safe shift.</p>',
    },
  ],
}
