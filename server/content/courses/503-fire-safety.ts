import type { Course } from '../course'

export const fireSafety: Course = {
  id: 503,
  name: 'Fire Extinguishers and Evacuation',
  instructor: 'Rowena Salazar',
  validFor: [8, 'weeks'],
  chapters: [
    {
      name: '1. How a fire lives',
      intro: '<p>Heat, fuel and air: take one away, and the fire ends.</p>',
      size: 2_210_000,
    },
    {
      name: '2. Which extinguisher for which fire',
      intro: '<p>Water, foam, powder and carbon dioxide, and the fires that each of them makes worse.</p>',
      size: 2_860_000,
    },
    {
      name: '3. Getting everybody out',
      intro: '<p>Ninety seconds, half of the exits, all of the people.</p>',
      size: 3_370_000,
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
