import { spawnSync } from 'node:child_process'
import { statSync } from 'node:fs'

/** Installs the packages where there are none yet, or where the lock file has changed since. */
export function installDependencies() {
  const installed = changed('node_modules/.package-lock.json')
  if (installed && installed >= changed('package-lock.json')) return
  console.log('Installing the packages')
  const { status } = spawnSync('npm', ['ci', '--loglevel=error'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    timeout: 600_000,
  })
  if (status !== 0) process.exit(status ?? 1)
}

function changed(file) {
  return statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0
}
