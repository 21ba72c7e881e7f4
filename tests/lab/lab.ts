import { wrap } from 'comlink'
import { engine } from '@/engine'
import EngineWorker from '@/engine/worker?worker'
import { connect } from '@/platform/page/connection'
import type { Lab } from './worker'
import LabWorker from './worker?worker'

export const openLab = () => wrap<Lab>(new LabWorker())

/** The whole engine, as the client's page has it. */
export async function openEngine() {
  await connect(
    () => new EngineWorker(),
    () => {},
  )
  return { engine }
}
