import { session } from '@/platform/session'
import { server } from './server'

export const DoLogin = server.DoLogin

export async function DoLogout() {
  await server.DoLogout()
  session.end()
}
