import { cp, rm } from 'node:fs/promises'
import { build } from 'vite'

/** The client as trainees get it, with the lab beside it. */
export const LAB_CLIENT = 'dist-lab'

export default async function buildClientAndLab() {
  await build({ logLevel: 'error' })
  await rm(LAB_CLIENT, { recursive: true, force: true })
  await cp('dist', LAB_CLIENT, { recursive: true })
  await build({ configFile: 'tests/lab/vite.config.ts', logLevel: 'error' })
}
