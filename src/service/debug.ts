import { TARVO_DeleteLocalChapters_Test } from '@/localdb/tests'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { Moodle_QuizChapter_Test } from '@/records/tables'
import { server } from './server'

/** What the screens for developers ask of the server, and change. */

export const { GetMdlCourseModules, CheckAvailability } = server

/** Of the first tests, by the text of their number of questions, those that belong to no user. Their questions stay. */
export const DeleteTestsOfNobody = (MaxRecords: number) =>
  store.atomically(() =>
    store
      .all(Moodle_QuizChapter_Test, sql`order by NoofSlots, Id limit ${MaxRecords}`)
      .filter(({ Userid }) => !Userid)
      .forEach(({ Id }) => {
        TARVO_DeleteLocalChapters_Test(Id)
      }),
  )
