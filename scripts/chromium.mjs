import { execFileSync, spawnSync } from 'node:child_process'
import { pathToFileURL } from 'node:url'

// The headless shell comes first: it draws no window, and needs a third less work.
const names = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
]
const packages = ['chromium-headless-shell', 'fonts-noto-cjk']

/** Where Chromium is: the path in CHROMIUM, else the first one on PATH. */
function findChromium() {
  return process.env.CHROMIUM || names.map(onPath).find(Boolean)
}

/** Finds Chromium, or installs it where that is possible, or says what is missing. */
export function needChromium() {
  const found = findChromium() ?? (canInstall() ? install() : undefined)
  if (found) return found
  throw new Error(
    'The browser tests need Chromium. Install Chromium or Chrome so that it is on PATH, ' +
      'or give its path in the environment variable CHROMIUM.',
  )
}

function onPath(name) {
  return spawnSync('sh', ['-c', `command -v ${name}`], { encoding: 'utf8' }).stdout?.trim()
}

function canInstall() {
  return process.getuid?.() === 0 && Boolean(onPath('apt-get'))
}

function install() {
  console.log(`Installing ${packages.join(' and ')}`)
  const options = {
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    stdio: ['ignore', 'ignore', 'inherit'],
    timeout: 400_000,
  }
  execFileSync('apt-get', ['-qq', 'update'], options)
  execFileSync('apt-get', ['-qq', 'install', '-y', '--no-install-recommends', ...packages], options)
  return findChromium()
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) console.log(needChromium())
