import { existsSync, readFileSync } from 'node:fs'
import { NO_BYTES } from '@/records/columns'
import { courses } from './courses'
import { type PublishedCourse, publish } from './publish'

/** The picture of this name, which for a course or a person is its id, or the drawing; nothing when there is none. */
export function pictureOf(name: number | string): Uint8Array {
  const places = [`../pictures/${name}.webp`, `../packages/pictures/${name}.svg`]
  const file = places.map((place) => new URL(place, import.meta.url)).find((url) => existsSync(url))
  return file ? readFileSync(file) : NO_BYTES
}

const byKey = <Value>(maps: ReadonlyMap<number, Value>[]) => new Map(maps.flatMap((map) => [...map]))
const unique = (ids: number[]) => [...new Set(ids)]

/** All that the service teaches, found by the ids that phones send. Unknown ids find nothing. */
export class Catalogue {
  private readonly courses = new Map(courses.map((course) => [course.id, publish(course, pictureOf(course.id))]))
  private readonly questionsByQuiz = byKey([...this.courses.values()].map(({ questions }) => questions))
  private readonly itemsByForm = byKey([...this.courses.values()].map(({ items }) => items))
  private readonly choicesByQuestion = new Map(
    [...this.questionsByQuiz.values()].flat().map(({ question, choices }) => [question.Moodle_QuestionId, choices]),
  )
  private readonly choicesByItem = new Map(
    [...this.itemsByForm.values()].flat().map(({ item, choices }) => [item.Moodle_FeedbackItemId, choices]),
  )

  course = (id: number): PublishedCourse | undefined => this.courses.get(id)
  /** An activity by one of the ids that rules name it by. */
  module = (key: 'cmId' | 'gradeItemId', id: number) =>
    [...this.courses.values()].flatMap(({ modules }) => modules).find((module) => module[key] === id)
  courseOfQuiz = (quizId: number) => [...this.courses.values()].find(({ questions }) => questions.has(quizId))
  questions = (quizId: number) => this.questionsByQuiz.get(quizId) ?? []
  items = (formId: number) => this.itemsByForm.get(formId) ?? []
  hasForm = (formId: number) => this.itemsByForm.has(formId)
  courseOfChapter = (scormId: number) =>
    [...this.courses.values()].find(({ chapters }) => chapters.some((chapter) => chapter.Moodle_ScormId === scormId))
  choices = (questionIds: number[]) => unique(questionIds).flatMap((id) => this.choicesByQuestion.get(id) ?? [])
  itemChoices = (itemIds: number[]) => unique(itemIds).flatMap((id) => this.choicesByItem.get(id) ?? [])
}
