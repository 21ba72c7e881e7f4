/*
 * Generates a large course from counts instead of written text: 60 chapters of four sections, 30
 * practices and 10 tests. Everything grows out of one helper that lists numbers, and the results
 * are built once, when the module loads. The helpers are constants, so they have to stand above
 * the course that calls them.
 */
import type { Chapter, Course, Question, Quiz } from '../course'

/**
 * Counts from 1, because the index starts at 0: numbers(3) gives [1, 2, 3], and numbers(0) gives
 * an empty list.
 */
const numbers = (count: number) => Array.from({ length: count }, (_, index) => index + 1)

/**
 * Odd numbers become 'pages' and even ones 'slides', so both kinds occur equally often; chapter 7
 * is named 'Chapter 07' and has pages. It is handed straight to map, which also passes the index,
 * so a second parameter added here would receive that.
 */
const chapter = (number: number): Chapter => ({
  name: `Chapter ${String(number).padStart(2, '0')}`,
  intro: '<p>One of many.</p>',
  kind: number % 2 ? 'pages' : 'slides',
  sections: numbers(4).map((section) => ({
    title: `Section ${section}`,
    text: [`This is section ${section} of chapter ${number}.`],
  })),
  sound: { caption: 'A short beep.', seconds: 0.5, hertz: 440 },
})

/** Questions in any number. */
export const timesTable = (factor: number, count: number): Question[] =>
  numbers(count).map((number) => ({
    ask: `What is ${factor} times ${number}?`,
    right: String(factor * number),
    wrong: [String(factor * number + 1), String(factor * number + 10), String(factor * number + 100)],
    because: `${number} times ${factor} is the same.`,
  }))

/**
 * The number of the quiz is also its factor: quiz 3 asks for 3 times 1 up to 3 times 100. With 100
 * questions each, 30 practices hold 3000 questions, and the ten tests repeat those of the first
 * ten practices.
 */
const quizzes = (kind: string, count: number): Quiz[] =>
  numbers(count).map((quiz) => ({
    name: `${kind} ${String(quiz).padStart(2, '0')}`,
    passingScore: 5,
    questions: timesTable(quiz, 100),
  }))

/** A course of the greatest size that occurs, for measurements. Nobody is enrolled until they begin. */
export const benchmark: Course = {
  id: 900,
  name: 'Benchmark',
  instructor: 'Nobody',
  validFor: [12, 'months'],
  chapters: numbers(60).map(chapter),
  practices: quizzes('Practice', 30),
  tests: quizzes('Test', 10),
}
