import { wrap } from 'comlink'
import { engine } from '@/engine'
import engineScript from '@/engine/worker?worker&url'
import { connect } from '@/platform/page/connection'
import type { Lab } from './worker'
import LabWorker from './worker?worker'

export const openLab = () => wrap<Lab>(new LabWorker())

/** The whole engine, as the client's page has it. */
export async function openEngine() {
  await connect(engineScript, () => {})
  return { engine }
}
