/*
 * Collects quizzes at the edges of what a quiz can be: from two entries to 300, with and without a
 * time limit, and some with pages that ask nothing. Most questions come from timesTable, so their
 * number is simply its second argument. Importing that function also loads the benchmark module
 * and builds its whole course.
 */
import type { Course, Question } from '../course'
import { timesTable } from './900-benchmark'

/**
 * One and the same object stands first in 'One of two' and in 'Two of two', so the question alone
 * does not tell which quiz it was answered in. Its because promises that the two stay separate,
 * which needs answers to be kept per quiz. Changing the object would change both quizzes.
 */
const shared: Question = {
  ask: 'Which of these stands in two quizzes?',
  right: 'This question',
  wrong: ['The next question', 'No question at all'],
  because: 'What is answered in one of them stays open in the other.',
}

/** Quizzes of awkward sizes and kinds, for tests and measurements. Nobody is enrolled until they begin. */
export const quizTrials: Course = {
  id: 901,
  name: 'Quiz Trials',
  instructor: 'Nobody',
  validFor: [12, 'months'],
  practices: [
    { name: 'Five', passingScore: 7, questions: timesTable(5, 5) },
    { name: 'Twenty-five', passingScore: 7, questions: timesTable(25, 25) },
    { name: 'Exactly twenty', passingScore: 7, questions: timesTable(20, 20) },
    { name: 'Three hundred', passingScore: 8, questions: timesTable(300, 300) },
    { name: 'One of two', passingScore: 10, questions: [shared, ...timesTable(2, 1)] },
    { name: 'Two of two', passingScore: 10, questions: [shared, { ask: 'This page only tells something.' }] },
    { name: 'In a hurry', passingScore: 5, timeLimitSeconds: 15, questions: timesTable(8, 2) },
    {
      name: 'Only pages',
      passingScore: 7,
      questions: [{ ask: 'This page tells something.' }, { ask: 'So does this.' }],
    },
  ],
  tests: [
    { name: 'Untimed', passingScore: 7, questions: timesTable(3, 3) },
    { name: 'Timed', passingScore: 5, timeLimitSeconds: 30, questions: timesTable(7, 2) },
    { name: 'Long', passingScore: 8, questions: timesTable(9, 300) },
  ],
}
