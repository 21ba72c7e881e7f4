// Installs what the project needs and this machine lacks: the packages and, with --browser, Chromium for the tests.
import { execFileSync, execSync } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'

const INSTALLED = 'node_modules/.package-lock.json'

const run = (command) => execSync(command, { stdio: 'inherit' })
const isFresh = () => existsSync(INSTALLED) && statSync(INSTALLED).mtimeMs >= statSync('package-lock.json').mtimeMs

function hasChromium() {
  if (process.env.CHROMIUM) return true
  try {
    execFileSync('chromium', ['--version'], { stdio: 'ignore' })
    return true
  } catch {
    return false
  }
}

// Without npm's remarks: a package whose makers build it with a newer Node runs with this one, too.
if (!isFresh()) run('npm ci --loglevel=error --no-fund')

if (process.argv.includes('--browser') && !hasChromium()) {
  if (process.getuid?.() !== 0) {
    console.error('The tests need Chromium: install it, or set CHROMIUM to the path of one.')
    process.exit(1)
  }
  run('apt-get update && apt-get install --yes --no-install-recommends chromium')
}
