import { readFileSync, writeFileSync } from 'node:fs'
import type { BrowserContext } from '@playwright/test'

async function processesOf(phone: BrowserContext): Promise<number[]> {
  const line = await phone.browser()?.newBrowserCDPSession()
  if (!line) throw new Error('The browser does not tell its processes')
  const { processInfo } = await line.send('SystemInfo.getProcessInfo')
  await line.detach()
  return processInfo.map(({ id }) => id)
}

/** One of the kernel's figures on a process, in MiB. */
const memory = (id: number, figure: 'VmRSS' | 'VmHWM') =>
  Number(new RegExp(`${figure}:\\s*(\\d+)`).exec(readFileSync(`/proc/${id}/status`, 'utf8'))?.[1]) / 1024

/**
 * By how much the steps raise the memory that the browser takes, in MiB. Each of its processes counts with its own
 * highest point, which the kernel records, so the sum is rather too high than too low.
 */
export async function memoryFor(phone: BrowserContext, steps: () => Promise<unknown>): Promise<number> {
  const processes = await processesOf(phone)
  for (const id of processes) writeFileSync(`/proc/${id}/clear_refs`, '5')
  const before = processes.map((id) => memory(id, 'VmRSS'))
  await steps()
  return processes.reduce((sum, id, index) => sum + memory(id, 'VmHWM') - (before[index] ?? 0), 0)
}
