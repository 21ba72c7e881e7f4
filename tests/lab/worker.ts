import { expose } from 'comlink'
import { SaveFile2 } from '@/coreservices/saveFile'
import { openDatabase } from '@/engine/database'
import { TARVO_PracticeAnswers_createorUpdateALL } from '@/localdb/practice'
import { addressOf } from '@/platform/files/paths'
import { unpack } from '@/platform/files/unpack'
import { store } from '@/platform/store'
import { sql } from '@/records/sql'
import { Moodle_Answer_Practice } from '@/records/tables'

/** The engine's own parts, one by one, for tests in a real browser. */
const lab = {
  openDatabase,
  /** Rows that stand for confirmed work, numbered by `Order`. */
  write(from: number, count: number) {
    TARVO_PracticeAnswers_createorUpdateALL(
      Array.from({ length: count }, (_, index) => ({ Order: from + index, Answer: 'Chock the wheels first.' })),
    )
  },
  rows: () => store.number(sql`select count(*) from ${Moodle_Answer_Practice}`),
  lastRow: () => store.number(sql`select max("Order") from ${Moodle_Answer_Practice}`),
  soundness: () => String(store.rows(sql`pragma integrity_check`)),
  /** Stores an archive, unpacks it beside itself, and gives the address of the unpacked folder. */
  async install(archive: Uint8Array, folder: string) {
    await SaveFile2(archive, 'package.zip', folder)
    await unpack(`internal/${folder}package.zip`, `internal/${folder}Content`)
    return addressOf(`internal/${folder}Content/`)
  },
}
export type Lab = typeof lab

expose(lab)
