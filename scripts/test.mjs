// Installs what is missing, then checks everything. Tests run last, and only if everything else is fine.
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { installBrowser } from './browser.mjs'
import { installPackages } from './packages.mjs'

// in the background, because only the tests need it
const browser = installBrowser()
installPackages()

const checks = [
  ['types', 'npx tsc --noEmit'],
  ['lint and format', 'npx biome check --error-on-warnings .'],
  ['layers', 'node scripts/layers.mjs'],
  // the tests in e2e need both builds
  ['build of the app', 'npx vite build --logLevel warn'],
  ['build of the service', 'npx vite build --logLevel warn --config vite.service.config.ts'],
]

/** Resolves to the check's name if it failed. Its output is printed at the end, in one piece. */
async function runCheck([name, command]) {
  const check = spawn('sh', ['-c', `${command} 2>&1`], { stdio: ['ignore', 'pipe', 'inherit'] })
  const [said, [status]] = await Promise.all([text(check.stdout), once(check, 'exit')])
  console.info(`\n── ${name}\n${said}`.trimEnd())
  return status === 0 ? [] : [name]
}

/** Each test file gets a new thread. With little memory for short-lived values these start faster, which saves 20 seconds. */
const NODE_OPTIONS = `${process.env.NODE_OPTIONS ?? ''} --max-semi-space-size=4`

function runTests() {
  console.info('\n── tests')
  const folder = mkdtempSync(join(tmpdir(), 'results-'))
  const results = join(folder, 'tests.json')
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${results}`]
  const env = { ...process.env, NODE_OPTIONS }
  const { status } = spawnSync('npx', ['vitest', 'run', ...reporters], { stdio: 'inherit', env })
  let counts
  try {
    counts = JSON.parse(readFileSync(results, 'utf8'))
  } catch {
    // the test runner has crashed
  }
  rmSync(folder, { recursive: true })
  return { red: status === 0 ? [] : ['tests'], counts }
}

const [reds] = await Promise.all([Promise.all(checks.map(runCheck)), browser])
let red = reds.flat()
let counts
if (red.length === 0) ({ red, counts } = runTests())
if (red.length > 0) console.error(`\nred: ${red.join(', ')}`)
if (counts) console.info(`\ntests: ${counts.numPassedTests} passed, ${counts.numFailedTests} failed`)
process.exit(red.length > 0 ? 1 : 0)
