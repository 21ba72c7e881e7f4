import { readFileSync } from 'node:fs'
import { strToU8, type ZipOptions, type Zippable, zipSync } from 'fflate'
import { NO_BYTES } from '@/records/columns'
import type { Chapter } from '../content/course'
import { kinds, launchPage } from './launchPages'
import { soundFile, soundSize } from './sound'

/** What phones get for a chapter. It is made anew each time, always with the same bytes. */
export interface ChapterPackage {
  launch: string
  size: number
  archive: () => Uint8Array
  /** Phones put it in place of the archive's own, which is for browsers at a desk. */
  player: Uint8Array
}

export const STORED: ZipOptions = { level: 0, mtime: new Date(2026, 0, 5) }
const PACKED: ZipOptions = { ...STORED, level: 6 }

const fileOf = (path: string) => readFileSync(new URL(path, import.meta.url))
const lesson = fileOf('player/lesson.js')
const players = {
  pages: Buffer.concat([lesson, fileOf('player/pages.js')]),
  slides: Buffer.concat([lesson, fileOf('player/slides.js')]),
}
const deskPlayer = fileOf('player/desk.js')
const look = fileOf('player/look.css')

const drawingOf = (name: string) => fileOf(`pictures/${name}.svg`)
const titleOf = (drawing: Buffer) => /<title>(.*)<\/title>/.exec(drawing.toString())?.[1] ?? ''

export function packageOf(chapter: Chapter, coursePicture: Uint8Array): ChapterPackage {
  const kind = chapter.kind ?? 'pages'
  const { folder, page, player } = kinds[kind]
  const drawings = new Map(chapter.sections.flatMap(({ picture }) => (picture ? [[picture, drawingOf(picture)]] : [])))
  const titles = new Map([...drawings].map(([name, drawing]) => [name, titleOf(drawing)]))

  const cover = coursePicture.length ? '<img src="assets/course.webp" alt="">' : ''

  function pack(sound: Uint8Array) {
    const files: Zippable = {
      [page]: [strToU8(launchPage(chapter, cover, titles)), PACKED],
      [player]: [deskPlayer, PACKED],
      'assets/look.css': [look, PACKED],
    }
    if (cover) files['assets/course.webp'] = [coursePicture, STORED]
    for (const [name, drawing] of drawings) files[`assets/${name}.svg`] = [drawing, PACKED]
    if (chapter.sound) files['assets/sound.wav'] = [sound, STORED]
    return zipSync(Object.fromEntries(Object.entries(files).map(([name, file]) => [folder + name, file])))
  }

  return {
    launch: folder + page,
    // A stored file adds just its own bytes, so the size is known before there is any sound.
    size: pack(NO_BYTES).length + (chapter.sound ? soundSize(chapter.sound) : 0),
    archive: () => pack(chapter.sound ? soundFile(chapter.sound) : NO_BYTES),
    player: players[kind],
  }
}
