/*
 * Holds the loading course as plain data, with chapters that are only described here and questions
 * that are written out in full. Each chapter gives a name, an intro and a size but no sections, so
 * the lesson text is not part of this object. That makes the practice reasons the only place here
 * where an answer is explained. Nothing is computed, and the import is needed for type checking
 * alone.
 */
import type { Course } from '../course'

/**
 * The annotation makes the compiler check the keys of this literal, so a misspelt one is reported
 * here and not where the course is used. const protects the name and not the contents: every
 * importer gets the same object, and a change made by one is seen by the others. The underscores
 * in the sizes only help the eye, 2_210_000 being the number 2210000. In each question the right
 * answer stands apart from the wrong ones, so wrong answers can be added, removed or reordered
 * without an index to correct. The test sets neither an opening condition nor a time limit.
 */
export const baggageLoading: Course = {
  id: 503,
  name: 'Baggage and Cargo Loading',
  instructor: 'Rowena Salazar',
  validFor: [8, 'weeks'],
  chapters: [
    {
      name: '1. From the belt to the hold',
      intro: '<p>The way of a suitcase, and the four places where it gets lost.</p>',
      size: 2_210_000,
    },
    {
      name: '2. Reading the loading instruction',
      intro: '<p>Holds, positions and weights, and why the order matters.</p>',
      size: 1_560_000,
    },
    {
      name: '3. Lifting without pain',
      intro: '<p>Legs, not back: how to load two hundred bags and feel well in the evening.</p>',
      size: 2_870_000,
    },
  ],
  practices: [
    {
      name: 'Loading in the right order',
      passingScore: 6,
      questions: [
        {
          ask: 'The loading instruction says 1,200 kg in hold 1, but hold 4 is nearer. What do you do?',
          right: 'Load hold 1',
          wrong: ['Load hold 4 and tell nobody', 'Share the bags between both holds'],
          because:
            'The aircraft is trimmed for the planned weights. A wrong distribution can make it impossible to control.',
        },
        {
          ask: 'Which bags go in last?',
          right: 'Those that have to come out first',
          wrong: ['The heaviest', 'The smallest', 'Those without a tag'],
          because: 'Connecting and priority bags are expected on the belt within minutes of arrival.',
        },
        {
          ask: 'A bag without a tag lies beside the loader. What do you do?',
          right: 'Keep it off the aircraft and call the supervisor',
          wrong: ['Load it with the others', 'Put it on the next flight'],
          because: 'No bag flies that does not belong to a known passenger.',
        },
      ],
    },
  ],
  tests: [
    {
      name: 'Loading test',
      passingScore: 7,
      questions: [
        {
          ask: 'What holds bulk cargo in place during the flight?',
          right: 'Nets and straps',
          wrong: ['Its own weight', 'The cabin pressure', 'The next row of bags'],
        },
        {
          ask: 'How do you lift a heavy suitcase?',
          right: 'With bent knees and a straight back, the bag close to your body',
          wrong: ['With straight legs and a bent back', 'With a quick swing from the hip'],
        },
        {
          ask: 'A pet travels in the hold. What does it need?',
          right: 'A heated and ventilated hold, and room for air around its box',
          wrong: ['Darkness and a tight net over the box', 'A place between the heaviest bags'],
        },
        {
          ask: 'The last container does not lock. What now?',
          right: 'It stays on the ground until the lock works',
          wrong: ['The other containers will hold it', 'Tie it to the door'],
        },
      ],
    },
  ],
  feedback: [
    {
      name: 'Your view of Baggage and Cargo Loading',
      items: [
        { ask: 'How clear were the explanations?', choices: ['Very clear', 'Clear', 'Unclear'] },
        { ask: 'Which equipment would you like to see in a chapter of its own?', answer: 'textfield' },
      ],
      thanks: '<h2>Thank you</h2><p>Have a safe shift.</p>',
    },
  ],
}
