/*
 * Times how soon a chapter shows its first section when played from the phone, against the same
 * chapter opened straight from the server. The course is downloaded through the app first; then
 * the package is unpacked into the folder that the server gives out. Each round starts both pages
 * afresh and runs the same clock in each, once with an address and once with the play button.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import type { Page } from '@playwright/test'
import { strToU8, unzipSync } from 'fflate'
import { NO_BYTES } from '@/records/columns'
import { groundPower } from '../server/content/courses/507-ground-power'
import { publish } from '../server/content/publish'
import { logIn, readyForOffline, startDownload } from '../tests/journeys/phone'
import { LAB_CLIENT } from '../tests/lab/build'
import type { Bench, Comparison } from './run'

const ROUNDS = 15
const CHAPTER = 50701

/** Puts the chapter's package among the client's files, as it stands on a phone. */
async function serveUnpacked() {
  const chapter = publish(groundPower, NO_BYTES).packages.get(CHAPTER)
  if (!chapter) throw new Error(`No chapter ${CHAPTER}`)
  const player = { 'scormcontent/lib/main.bundle.js': chapter.player, 'around.html': strToU8('<!doctype html>') }
  // The player comes last, so it wins over a file of the same name in the archive.
  const files = { ...unzipSync(chapter.archive()), ...player }
  for (const [name, content] of Object.entries(files)) {
    const path = `${LAB_CLIENT}/package/${name}`
    await mkdir(dirname(path), { recursive: true })
    await writeFile(path, content)
  }
  return `/TARVO/package/${chapter.launch}`
}

/** From a tap on the play button, or where there is none from the opening of the address, to the first section. */
const untilFirstSection = (page: Page, address = '') =>
  page.evaluate(async (src) => {
    const start = performance.now()
    // An empty address is falsy, so the play button is tapped instead of a frame being added.
    if (src) document.body.append(Object.assign(document.createElement('iframe'), { src }))
    else document.querySelector<HTMLElement>('[aria-label=Play]')?.click()
    // The frame has to be of the page's own origin, or contentDocument stays null and the loop
    // never ends. Until the place has text, each missing link gives undefined and the wait goes
    // on.
    while (!document.querySelector('iframe')?.contentDocument?.querySelector('#place')?.textContent) {
      await new Promise((resolve) => setTimeout(resolve))
    }
    return performance.now() - start
  }, address)

export async function measurePlaying({ phone, page, server: { url } }: Bench): Promise<Comparison[]> {
  await page.goto(`${url}/TARVO/`)
  await readyForOffline(page)
  await logIn(page)
  await startDownload(page, 'Ground Power')
  await page.getByRole('button', { name: 'Remove course' }).waitFor()
  await page.getByRole('button', { name: /^Learn/ }).click()
  await page.getByRole('button', { name: '1. Connecting' }).click()
  const play = page.getByRole('button', { name: 'Play' })
  await play.waitFor()

  const address = await serveUnpacked()
  // Under this name the client's service worker does not stand between the page and the server.
  const direct = await phone.newPage()
  const elsewhere = url.replace('localhost', '127.0.0.1')
  const measured: number[] = []
  const against: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    await direct.bringToFront()
    await direct.goto(`${elsewhere}/TARVO/package/around.html`)
    against.push(await untilFirstSection(direct, address))
    await page.bringToFront()
    // Reloading takes away the frame of the round before, whose text could end the wait at once.
    await page.reload()
    await play.waitFor()
    measured.push(await untilFirstSection(page))
  }
  const what = 'from the tap on play to the first section, against the same page from the server'
  return [{ what, unit: 'ms', measured, against, limit: 1.5 }]
}
