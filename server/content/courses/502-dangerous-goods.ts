/*
 * Describes a course on recognising and handling dangerous goods, from the labels to batteries
 * that burn. It is pure data: no function is called, and the type-only import leaves nothing
 * behind at run time. Knowledge runs from the chapters through a practice with reasons to a test
 * without them, so a fact changed in a chapter has to be followed into the questions that rest on
 * it. The test states no opening condition, so the order of the parts here is the order of
 * teaching and not a lock.
 */
import type { Course } from '../course'

/**
 * A question can rest on several passages. The test's striped label with the number 9 needs 'The
 * diamond', where stripes stand for what fits nowhere else, and the list of classes, where 9
 * includes lithium batteries. The picture 'hazard-labels' is likewise used by chapter 1 and by the
 * question about class 3. Only the second chapter sets kind, to 'slides'; the first leaves the key
 * out. isDownloadRefused is a property of the whole course, not of one chapter. The test gives 480
 * seconds for three questions, 160 for each. Validity is counted in weeks, so six of them are
 * always 42 days, which months would not give.
 */
export const dangerousGoods: Course = {
  id: 502,
  name: 'Working with Dangerous Goods',
  instructor: 'Joakim Lindqvist',
  validFor: [6, 'weeks'],
  isDownloadRefused: true,
  chapters: [
    {
      name: '1. Nine classes of danger',
      intro: '<p>What the labels say, and what they do not.</p>',
      sound: { caption: 'A leaking gas bottle. Leave first, think later.', seconds: 58, hertz: 40 },
      sections: [
        {
          title: 'Harmless on the ground',
          text: [
            'A can of paint stands in a cellar for years. In the hold of an aircraft the pressure falls, the can is shaken and lies beside hundreds of others. What leaks there cannot be thrown out.',
            'Dangerous goods may fly, but only when they are packed, labelled and declared by somebody who has learned it.',
          ],
        },
        {
          title: 'The diamond',
          text: [
            'Every label is a square that stands on its point. The number at the bottom is the class. Colours help from afar: red burns, white and black eats through metal and skin, stripes stand for everything that fits nowhere else.',
          ],
          picture: 'hazard-labels',
        },
        {
          title: 'The nine classes',
          text: ['You need not know them by heart, but you should recognise them:'],
          points: [
            '1 explosives, 2 gases, 3 flammable liquids',
            '4 flammable solids, 5 oxidisers, 6 poisons and infectious matter',
            '7 radioactive matter, 8 corrosives, 9 all others, such as lithium batteries',
          ],
        },
        {
          title: 'Hidden goods',
          text: [
            'Most dangerous goods come without any label, since nobody thought of them. Camping gear means gas, a toolbox means glue and spray, a box of household things may mean bleach.',
            'Ask: “Is there anything in it that can burn, leak or explode?” People answer honestly when they understand the question.',
          ],
        },
      ],
    },
    {
      name: '2. Lithium batteries',
      intro: '<p>Small, everywhere, and hard to put out.</p>',
      kind: 'slides',
      sound: { caption: 'A cell that fails: first it hisses.', seconds: 44, hertz: 50 },
      sections: [
        {
          title: 'A fire that feeds itself',
          text: [
            'A damaged cell heats up, bursts and sets the next one on fire. It makes its own oxygen, so that covering it does not help.',
          ],
          picture: 'battery',
        },
        {
          title: 'In the cabin, not in the hold',
          text: ['In the cabin a fire is seen and cooled within a minute. In the hold it is not.'],
          points: [
            'Power banks and spare batteries: always in the cabin, contacts covered',
            'Phones and laptops: in the cabin if possible, else switched off',
            'Swollen, hot or recalled batteries: not at all',
          ],
        },
        {
          title: 'When one smokes',
          text: [
            'Cool it with water or any drink without alcohol, for a long time. Do not cover it with ice or a blanket, which keep the heat inside.',
          ],
        },
      ],
    },
  ],
  practices: [
    {
      name: 'What may fly?',
      passingScore: 6,
      questions: [
        {
          ask: 'A passenger wants to check in a suitcase with two power banks. What do you say?',
          right: 'Please take the power banks with you into the cabin',
          wrong: ['That is fine if they are switched off', 'Please leave them at the airport'],
          because: 'Spare batteries belong where somebody can see and cool them.',
        },
        {
          ask: 'A box bears a diamond with a flame and the number 3. What is in it?',
          picture: 'hazard-labels',
          right: 'A liquid that burns easily',
          wrong: ['Fireworks', 'Something poisonous'],
          because: 'Class 3 are flammable liquids, for example paint, perfume and fuel.',
        },
        {
          ask: 'A box in the hold is wet at one corner. What do you do?',
          right: 'Keep away from it, stop loading and report it',
          wrong: ['Smell at it to find out what it is', 'Turn it, so that the wet corner is at the top'],
          because: 'You cannot know what it is, and the vapour may be enough to harm you.',
        },
      ],
    },
  ],
  tests: [
    {
      name: 'Dangerous goods test',
      passingScore: 7,
      timeLimitSeconds: 480,
      questions: [
        {
          ask: 'Which of these may a passenger not take along at all?',
          right: 'A camping stove with a gas cartridge',
          wrong: ['A phone', 'A bottle of perfume'],
        },
        {
          ask: 'What does a striped label with the number 9 on a small box usually mean?',
          right: 'Lithium batteries',
          wrong: ['Radioactive matter', 'Fragile glass'],
        },
        {
          ask: 'How do you treat a battery that has stopped burning?',
          right: 'Cool it on with water, since the next cell may catch fire',
          wrong: ['Put it back into its device', 'Throw it into the waste bin'],
        },
      ],
    },
  ],
  feedback: [
    {
      name: 'Your view of Working with Dangerous Goods',
      items: [
        { ask: 'Do you feel able to recognise hidden dangerous goods?', choices: ['Yes', 'Mostly', 'No'] },
        { ask: 'Which goods do you meet most often?', answer: 'textarea' },
      ],
      thanks: '<h2>Thank you</h2><p>Your examples go into the next edition.</p>',
    },
  ],
}
