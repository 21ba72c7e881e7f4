import { wrap } from 'comlink'
import type { Lab } from './worker'
import LabWorker from './worker?worker'

export const openLab = () => wrap<Lab>(new LabWorker())
