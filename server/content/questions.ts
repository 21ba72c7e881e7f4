/*
 * Makes the rows for quiz questions and feedback items from a course's content. Both kinds are
 * numbered from 1 within their quiz or form, and new ids are built from that number and the
 * parent's id. The one state kept is a map of question ids, filled as quizzes are published, so
 * the order of publishing matters for shared questions.
 */
import { readFileSync } from 'node:fs'
import { feedbackType } from '@/records/enumerations'
import {
  Moodle_Answer_Practice,
  Moodle_FeedBack_Answer,
  Moodle_FeedBack_Question,
  Moodle_Question_Practice,
  TARVO_Question_Feedback,
} from '@/records/tables'
import type { FeedbackForm, FeedbackItem, Question, Quiz } from './course'
import { page, row } from './rows'

interface PublishedQuestion {
  question: Moodle_Question_Practice
  choices: Moodle_Answer_Practice[]
  explanation: TARVO_Question_Feedback
}

/** Test questions have the same columns and, besides, the user whose copy they are. */
export const questionsOf = (quizId: number, quiz: Quiz): PublishedQuestion[] =>
  quiz.questions.map((question, index) => publishQuestion(quizId, question, index + 1))

/** A question that stands in two quizzes is one question, under the id that it got first. */
const ids = new WeakMap<Question, number>()

function publishQuestion(quizId: number, question: Question, number: number): PublishedQuestion {
  const { ask, right, wrong = [], because, picture } = question
  // Question 2 of quiz 90301 gets 90301002. From question 1001 on, ids would run into those of
  // quiz 90302.
  const Moodle_QuestionId = ids.get(question) ?? quizId * 1000 + number
  ids.set(question, Moodle_QuestionId)
  // The right answer's place depends on the number and the count of wrong ones, so it is the same
  // each time: with three wrong answers, question 1 has it second, question 3 last and question 4
  // first. toSpliced copies, so the course keeps its own list. Without a right answer there are no
  // choices.
  const texts = right ? wrong.toSpliced(number % (wrong.length + 1), 0, right) : []
  return {
    question: row(Moodle_Question_Practice, {
      Name: ask,
      Moodle_QuizId: quizId,
      Moodle_QuestionId,
      Order: number,
      Question_HTML: page(`<p>${ask}</p>${picture ? drawing(picture) : ''}`),
      QuestionType: right ? 'multichoice' : 'description',
    }),
    choices: texts.map((Answer, index) =>
      row(Moodle_Answer_Practice, {
        Answer,
        Moodle_QuestionId,
        Moodle_AnswerId: Moodle_QuestionId * 10 + index + 1,
        Fraction: Answer === right ? 1 : 0,
        Order: index + 1,
      }),
    ),
    explanation: row(TARVO_Question_Feedback, {
      Question_Feedback: page(because ? `<p>${because}</p>` : ''),
      Moodle_Question_Practice_Id: Moodle_QuestionId,
    }),
  }
}

function drawing(name: string): string {
  const svg = readFileSync(new URL(`../packages/pictures/${name}.svg`, import.meta.url), 'base64')
  return `<img alt="" src="data:image/svg+xml;base64,${svg}">`
}

interface PublishedItem {
  item: Moodle_FeedBack_Question
  choices: Moodle_FeedBack_Answer[]
}

export const itemsOf = (formId: number, form: FeedbackForm): PublishedItem[] =>
  form.items.map((item, index) => publishItem(formId, item, index + 1))

function publishItem(formId: number, item: FeedbackItem, number: number): PublishedItem {
  // Item 3 of form 50101 gets 5010103; an item 101 would take the id of the next form's first.
  const Moodle_FeedbackItemId = formId * 100 + number
  return {
    item: row(Moodle_FeedBack_Question, {
      Moodle_FeedBack_Id: formId,
      Moodle_FeedbackItemId,
      Name: item.ask,
      Type: feedbackType['choices' in item ? 'multichoice' : item.answer],
      Order: number,
    }),
    choices: ('choices' in item ? item.choices : []).map((Name, index) =>
      row(Moodle_FeedBack_Answer, { Moodle_FeedbackItemId, Name, Presentation: Name, Order: index + 1 }),
    ),
  }
}
