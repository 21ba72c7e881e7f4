/*
 * Publishes the courses once and checks the result as data, without a server. Ids and questions
 * are gathered from all courses before they are compared, since ids have to differ across courses
 * and not just within one. Rules are taken course by course, because their references must lead to
 * activities of the same course.
 */
import { expect, test } from 'vitest'
import { courses } from '../../server/content/courses'
import { publish } from '../../server/content/publish'

const published = courses.map((course) => publish(course, new Uint8Array()))

test('every activity and question has an id of its own', () => {
  const activities = published.flatMap(({ chapters, practices, tests, forms }) =>
    [chapters, practices, tests, forms].flatMap((rows) => rows.map(({ MoodleCMID }) => MoodleCMID)),
  )
  const all = published.flatMap(({ questions }) => [...questions.values()].flat())
  // One question stands in two quizzes.
  const questions = [...new Map(all.map((question) => [question.question.Name, question])).values()]
  const choices = questions.flatMap(({ choices }) => choices)
  const isUnique = (ids: (string | number)[]) => new Set(ids).size === ids.length
  expect(isUnique(activities)).toBe(true)
  expect(isUnique(questions.map(({ question }) => question.Moodle_QuestionId))).toBe(true)
  expect(isUnique(choices.map(({ Moodle_AnswerId }) => Moodle_AnswerId))).toBe(true)
})

test('every question has one right choice, and no two that read alike', () => {
  const questions = published.flatMap(({ questions }) => [...questions.values()].flat())
  for (const { question, choices } of questions.filter(({ question }) => question.QuestionType === 'multichoice')) {
    expect(
      choices.filter(({ Fraction }) => Fraction > 0),
      question.Name,
    ).toHaveLength(1)
    // Phones send the text of a choice back as the answer, so two that read alike could not be
    // told apart.
    expect(new Set(choices.map(({ Answer }) => Answer)).size, question.Name).toBe(choices.length)
  }
})

test('rules ask for activities of their own course, by the ids that phones know', () => {
  const kinds = new Set<string>()
  for (const { chapters, practices, tests, forms, rules } of published) {
    const activities = [chapters, practices, tests, forms].flatMap((rows) =>
      rows.map(({ MoodleCMID, MoodleGradeItemID }) => ({ MoodleCMID, MoodleGradeItemID })),
    )
    for (const { Availability } of rules.filter((rule) => rule.Availability.length)) {
      // The reviver runs for each value at any depth, so conditions inside nested groups are
      // checked as well. It returns the part unchanged because only the visit matters.
      JSON.parse(new TextDecoder().decode(Availability), (_, part) => {
        if (part.type) kinds.add(part.type)
        if (part.type === 'completion') expect(activities.map((row) => row.MoodleCMID)).toContain(String(part.cm))
        if (part.type === 'grade') expect(activities.map((row) => row.MoodleGradeItemID)).toContain(part.id)
        return part
      })
    }
  }
  // Without this, the checks above would also pass if no rule used a condition of that kind.
  expect([...kinds].sort()).toEqual(['completion', 'date', 'grade', 'profile'])
})
