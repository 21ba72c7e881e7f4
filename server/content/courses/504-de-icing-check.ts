/*
 * Defines a course that consists of a single five-question test, with no chapters to read and no
 * practice before it. The import is type-only and disappears on compiling, so what remains at run
 * time is one plain object whose shape the compiler has checked against Course.
 */
import type { Course } from '../course'

/**
 * The flag isSingleActivity agrees with the content, since the one test is all there is; whoever
 * adds chapters or a second quiz has to reconsider it. The passingScore of 7 is higher than the
 * five questions, so it does not state how many questions must be right.
 */
export const deIcingCheck: Course = {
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
        {
          ask: 'How do you find clear ice, which cannot be seen?',
          right: 'By touching the surface with the bare hand',
          wrong: ['By looking from the gate', 'By the colour of the wing'],
        },
        {
          ask: 'The holdover time has run out before take-off. What now?',
          right: 'The aircraft is checked and, if needed, treated again',
          wrong: ['It takes off at once', 'It taxies faster, so that the wind clears the wings'],
        },
      ],
    },
  ],
}
