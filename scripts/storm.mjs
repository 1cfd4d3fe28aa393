// Simulated people use the built app at the same time while many things go wrong. Prints the faults that they found.
import { execFileSync } from 'node:child_process'
import { parseArgs } from 'node:util'
import { findBrowser, installBrowser } from './browser.mjs'
import { installPackages } from './packages.mjs'

const text = { type: 'string' }
const { values } = parseArgs({ options: { minutes: text, people: text, seed: text, only: text } })
const { minutes = '3', people = '5', seed = String(Date.now() % 100_000), only } = values

installPackages()
await installBrowser()
execFileSync('npx', ['vite', 'build', '--logLevel', 'warn'], { stdio: 'inherit' })
const { createServer } = await import('vite')
const { chromium } = await import('playwright')
const vite = await createServer({ appType: 'custom', logLevel: 'error', server: { middlewareMode: true, ws: false } })
const { runStorm } = await vite.ssrLoadModule('/e2e/storm/run.ts')
const { bundlePrepareDevice, BROWSER_ARGS } = await vite.ssrLoadModule('/e2e/setup.ts')
const prepareDeviceScript = await bundlePrepareDevice()
const openBrowser = () => chromium.launch({ executablePath: findBrowser(), args: BROWSER_ARGS })

console.info(`${people} people, ${minutes} minutes, seed ${seed}`)
const crowd = { minutes: Number(minutes), people: Number(people), seed, only }
const { findings, tries, faults, stockSeconds, lostSeconds } = await runStorm({
  openBrowser,
  prepareDeviceScript,
  ...crowd,
})
for (const { what, steps } of findings)
  console.info(['', `✗ ${what}`, ...steps.map((step) => `    ${step}`)].join('\n'))
const sum = [...tries.values()].reduce((all, { done }) => all + done, 0)
console.info(
  `\n${sum} actions, ${faults} faults, ${findings.length} findings, taking stock took ${stockSeconds} s, the machine stood still for ${lostSeconds} s`,
)
for (const [name, { done, failures }] of [...tries].sort(([a], [b]) => (a < b ? -1 : 1))) {
  const all = done + failures.length
  // an action that mostly fails tests nothing, so show why
  console.info(`  ${name}  ${done}/${all}`, ...(done < all / 2 ? [failures.at(-1)] : []))
}
await vite.close()
process.exit(findings.length > 0 ? 1 : 0)
