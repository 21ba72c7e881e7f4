import { boolean, enumeration, long, record, text } from './columns'
import { SyncUnit } from './enumerations'
import type { RowOf } from './table'

/** One unit of background work. `SyncUnitId` names its kind; 0 is the empty unit, which does nothing. */
export const SyncUnitStruc = record({
  SyncUnitId: enumeration,
  MoodleCourseId: long,
  MoodleQuizId: long,
  Moodle_ScormId: long,
  Moodle_FeedbackId: long,
  /** The unit is part of a course's download, which goes on by itself. */
  IsAuto: boolean,
  /** A text that a chapter's name must contain; empty takes every chapter. */
  TextIndex: text(),
  /** A course that is nothing but a test needs no best scores in practices. */
  IsSingleActivity: boolean,
})
export type SyncUnitStruc = RowOf<typeof SyncUnitStruc>

const QUESTIONS: readonly number[] = [
  SyncUnit.questions_Practice_ALL,
  SyncUnit.questions_Test_ALL,
  SyncUnit.questions_Feedback,
]

/** Chapters that the trainee has picked, and not a course's download. */
export const isOfPickedChapters = ({ SyncUnitId, IsAuto }: SyncUnitStruc) =>
  !IsAuto && (SyncUnitId === SyncUnit.download_Chapter || SyncUnitId === SyncUnit.downloadAllScorm)

/** Any part of a course that comes alone, or that a look at the course's page asks for. */
export const isOfPickedParts = (unit: SyncUnitStruc) =>
  isOfPickedChapters(unit) || (!unit.IsAuto && QUESTIONS.includes(unit.SyncUnitId))

export const readSyncUnit = (unit: string): SyncUnitStruc => SyncUnitStruc.fromWire(JSON.parse(unit))
