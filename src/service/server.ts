import { callers } from '@/platform/serverChannel'
import { serverActions } from '@/records/serverActions'

export const server = callers(serverActions)
