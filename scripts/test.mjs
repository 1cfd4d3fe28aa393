// Installs what is missing, then checks everything and stops at the first red step.
import { spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { installBrowser } from './browser.mjs'
import { installPackages } from './packages.mjs'

installPackages()
installBrowser()

const folder = mkdtempSync(join(tmpdir(), 'results-'))
const results = join(folder, 'tests.json')
const steps = [
  ['types', 'npx', 'tsc', '--noEmit'],
  ['lint and format', 'npx', 'biome', 'check', '--error-on-warnings', '.'],
  ['layers', 'node', 'scripts/layers.mjs'],
  ['build of the app', 'npx', 'vite', 'build', '--logLevel', 'warn'],
  ['build of the service', 'npx', 'vite', 'build', '--logLevel', 'warn', '--config', 'vite.service.config.ts'],
  // last, because the walks need the built app
  ['tests', 'npx', 'vitest', 'run', '--reporter=default', '--reporter=json', `--outputFile.json=${results}`],
]

let red
for (const [name, command, ...args] of steps) {
  console.info(`\n── ${name}`)
  if (spawnSync(command, args, { stdio: 'inherit' }).status === 0) continue
  red = name
  break
}

let counts
try {
  counts = JSON.parse(readFileSync(results, 'utf8'))
} catch {
  // the tests were never reached, or their runner broke
}
rmSync(folder, { recursive: true })
if (red) console.error(`\nred: ${red}`)
if (counts) console.info(`\ntests: ${counts.numPassedTests} passed, ${counts.numFailedTests} failed`)
process.exit(red ? 1 : 0)
