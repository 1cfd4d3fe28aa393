// Measures the built app in a phone-sized browser whose processor is slowed down four times.
import { execFileSync } from 'node:child_process'
import { installBrowser } from './browser.mjs'
import { installPackages } from './packages.mjs'

installPackages()
installBrowser()
const run = (...command) => execFileSync('npx', command, { stdio: 'inherit' })
run('vite', 'build', '--logLevel', 'warn')
run('vitest', 'run', '--config', 'e2e/bench.config.ts')
