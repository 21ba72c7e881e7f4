import { makeQueue } from '@/platform/queue'

/** Runs what talks with the server about attempts one after another, so that no result goes out twice. */
export const inTurn = makeQueue()
