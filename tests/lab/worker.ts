import { expose } from 'comlink'
import { SyncScorm } from '@/download/packages'
import { openDatabase } from '@/engine/database'
import { TARVO_LocalChapter_createorUpdateALL } from '@/localdb/learning'
import { TARVO_DeleteLocalPracticeAnswersALL, TARVO_PracticeAnswers_createorUpdateALL } from '@/localdb/practice'
import { createFile, deleteFile, deleteFolder, findFile } from '@/platform/files/files'
import { append, openAccess, writeTo } from '@/platform/files/handles'
import { addressOf } from '@/platform/files/paths'
import { makeWayTo } from '@/platform/files/places'
import { SaveFile2 } from '@/platform/files/saveFile'
import { unpack } from '@/platform/files/unpack'
import { store } from '@/platform/store'
import { SetAttemptAnswer } from '@/progress/answers'
import { StartAttempt } from '@/progress/attempts'
import { ActivityType } from '@/records/enumerations'
import { sql } from '@/records/sql'
import { Moodle_Answer_Practice, type UserAnswer, UserAttempt } from '@/records/tables'
import { Sync_TARVO_LocalUserCourse } from '@/service/enrolments'
import { server } from '@/service/server'
import { storeCourses, storeUnsentAttempts } from './courses'

let database: Awaited<ReturnType<typeof openDatabase>>

const choices = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    ...Moodle_Answer_Practice.initial,
    Answer: `Place the chocks before anybody comes near the aircraft, and keep clear of engine ${index}.`,
    Moodle_QuestionId: 70_000 + Math.trunc(index / 4),
    Moodle_AnswerId: 900_000 + index,
    Order: index % 4,
  }))

function timed(steps: () => void) {
  TARVO_DeleteLocalPracticeAnswersALL()
  const start = performance.now()
  steps()
  return performance.now() - start
}

const FOLDER = 'TARVO/SCORM/large'
const ARCHIVE = `internal/${FOLDER}/package.zip`
const CONTENT = `internal/${FOLDER}/Content`
const COPY = `internal/${FOLDER}/copy`
const BLOCK_SIZE = 2_097_152

async function fileAt(path: string) {
  const { folder, name } = await makeWayTo(path)
  return folder.getFileHandle(name, { create: true })
}

/** The engine's own parts, one by one, for tests and measurements in a real browser. */
const lab = {
  async openDatabase() {
    database = await openDatabase()
  },
  /** As a version had it that did not know the column yet. */
  forgetColumn() {
    database.exec(`alter table ${Moodle_Answer_Practice.tableName} drop column Fraction`)
  },
  storeChoices(count: number) {
    const rows = choices(count)
    return timed(() => TARVO_PracticeAnswers_createorUpdateALL(rows))
  },
  /** The same rows without the store: the least that SQLite needs for them. */
  storeChoicesBare(count: number) {
    const rows = choices(count).map(({ Id, ...row }) => Object.values(row).map((value) => value as string | number))
    const places = rows[0]?.map(() => '?')
    const statement = database.prepare(`insert into ${Moodle_Answer_Practice.tableName} values (null, ${places})`)
    const time = timed(() => {
      database.exec('begin')
      for (const row of rows) statement.bind(row).stepReset()
      database.exec('commit')
    })
    statement.finalize()
    return time
  },
  /** Rows that stand for confirmed work, numbered by `Order`. */
  write(from: number, count: number) {
    TARVO_PracticeAnswers_createorUpdateALL(
      Array.from({ length: count }, (_, index) => ({ Order: from + index, Answer: 'Chock the wheels first.' })),
    )
  },
  /** What another trainee has done on this phone, and no removal takes away. */
  writeAttempts(count: number) {
    store.putAll(UserAttempt, Array(count).fill({ Userid: 99 }))
  },
  /** One attempt of the logged-in trainee, with one right answer. */
  attempt(kind: keyof typeof ActivityType, ActivityId: number, answer: Partial<UserAnswer>) {
    const activity = { ActivityTypeId: ActivityType[kind], ActivityId, Moodle_CourseId: 501 }
    const UserAttemptId = StartAttempt(activity, { IsDone: true })
    SetAttemptAnswer({ ...activity, ActivityItemId: 0, UserAttemptId, IsCorrectAnswer: true, ...answer })
  },
  /** The client keeps these courses on its list until the trainee's enrolments change. */
  async storeCourses(credentials: Parameters<typeof server.DoLogin>[0], from: number, to: number) {
    await server.DoLogin(credentials)
    if (from === 1) await Sync_TARVO_LocalUserCourse()
    return storeCourses(from, to)
  },
  storeUnsentAttempts,
  rows: () => store.number(sql`select count(*) from ${Moodle_Answer_Practice}`),
  lastRow: () => store.number(sql`select max("Order") from ${Moodle_Answer_Practice}`),
  soundness: () => String(store.rows(sql`pragma integrity_check`)),
  /** Stores an archive, unpacks it beside itself, and gives the address of the unpacked folder. */
  async install(archive: Uint8Array, folder: string) {
    await SaveFile2(archive, 'package.zip', folder)
    await unpack(`internal/${folder}package.zip`, `internal/${folder}`)
    return addressOf(`internal/${folder}Content/`)
  },
  logIn: server.DoLogin,
  /** Stores a learning package's archive as the server sends it, and gives its size. */
  async storePackage(Moodle_ScormId: number) {
    const archive = await createFile(ARCHIVE)
    await server.GetScormContent({ Moodle_ScormId }, undefined, { Binary: archive.append })
    archive.close()
    return (await findFile(ARCHIVE))?.size ?? 0
  },
  /** The same as in the download of a course. */
  async fetchPackage(Moodle_ScormId: number) {
    TARVO_LocalChapter_createorUpdateALL([{ Moodle_ScormId }])
    return SyncScorm(Moodle_ScormId)
  },
  async unpackPackage() {
    await deleteFolder(CONTENT)
    const start = performance.now()
    await unpack(ARCHIVE, `internal/${FOLDER}`)
    return performance.now() - start
  },
  /** The same bytes from file to file: the least that unpacking needs. */
  async copyPackage() {
    await deleteFile(COPY)
    const start = performance.now()
    const archive = await openAccess(await fileAt(ARCHIVE))
    await writeTo(await fileAt(COPY), (copy) => {
      const block = new Uint8Array(BLOCK_SIZE)
      for (let at = 0; at < archive.getSize(); at += BLOCK_SIZE) {
        append(copy, block.subarray(0, archive.read(block, { at })))
      }
    })
    archive.close()
    return performance.now() - start
  },
}
export type Lab = typeof lab

expose(lab)
