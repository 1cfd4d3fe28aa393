import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

/** All scripts run in the project's root folder, wherever they were started. */
process.chdir(fileURLToPath(new URL('..', import.meta.url)))

const readPackages = (file) => {
  try {
    return JSON.parse(readFileSync(file, 'utf8')).packages
  } catch {
    return {}
  }
}

/** Installs the npm packages unless exactly the locked ones are there. */
export function installPackages() {
  const installed = readPackages('node_modules/.package-lock.json')
  const missing = Object.entries(readPackages('package-lock.json')).filter(
    ([path, { version, optional }]) => path && !optional && installed[path]?.version !== version,
  )
  if (missing.length === 0) return
  console.info(`installing ${missing.length} packages …`)
  execFileSync('npm', ['ci', '--no-audit', '--no-fund'], { stdio: 'inherit' })
}
