// Draws every raster picture of the app and of the training server anew: node art/render.mjs
// It needs Chromium, and Debian's pngquant.
import { execFileSync } from 'node:child_process'
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { chromium } from '@playwright/test'

const navy = '#12355b'
const icon = 'public/favicon.svg'
const pictures = [
  { from: 'art/logo.svg', to: 'public/img/QEB_MobileResources.qebgrouplogo.png' },
  { from: 'art/user.svg', to: 'public/img/TARVO.User.png' },
  { from: 'art/scorm.svg', to: 'public/img/QEB_MobileResources.scorm.png' },
  { from: 'art/quiz.svg', to: 'public/img/QEB_MobileResources.quiz.png' },
  { from: 'art/medal.svg', to: 'public/img/QEB_MobileResources.GoldMedal.png', color: '#d9a521' },
  { from: 'art/medal.svg', to: 'public/img/QEB_MobileResources.silvermedal.png', color: '#8d99a8' },
  { from: 'art/medal.svg', to: 'public/img/QEB_MobileResources.BronzeMedal.png', color: '#b0683a' },
  { from: icon, to: 'public/icons/icon-192.png', size: 192 },
  { from: icon, to: 'public/icons/icon-512.png', size: 512 },
  // Phones cut these two to a shape of their own, so the colour reaches the edges.
  { from: icon, to: 'public/icons/apple-touch-icon.png', size: 180, background: navy },
  { from: icon, to: 'public/icons/maskable-512.png', size: 512, background: navy, margin: 40 },
]
// A source named by a number is the picture of the course or person with that id; others belong to an answer in the FAQ.
for (const file of await readdir('art')) {
  const name = /^(\d+|faq-.+)\.svg$/.exec(file)?.[1]
  if (name) pictures.push({ from: `art/${file}`, to: `server/pictures/${name}.webp` })
}

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' })
const page = await browser.newPage()
for (const { from, to, color, ...options } of pictures) {
  const drawing = (await readFile(from, 'utf8')).replaceAll('currentColor', color)
  const source = `data:image/svg+xml,${encodeURIComponent(drawing)}`
  const type = to.endsWith('.webp') ? 'image/webp' : 'image/png'
  const drawn = await page.evaluate(draw, { source, type, ...options })
  await mkdir(dirname(to), { recursive: true })
  await writeFile(to, drawn.split(',')[1], 'base64')
  // As these are drawn, more colours make them five times as large and no better to the eye.
  if (type === 'image/png') execFileSync('pngquant', ['64', '--speed=1', '--strip', '--force', '--output', to, to])
}
await browser.close()

async function draw({ source, type, size, background = 'transparent', margin = 0 }) {
  const image = new Image()
  image.src = source
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.width = size ?? image.width
  canvas.height = size ?? image.height
  const context = canvas.getContext('2d')
  context.fillStyle = background
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(image, margin, margin, canvas.width - 2 * margin, canvas.height - 2 * margin)
  return canvas.toDataURL(type, 0.85)
}
