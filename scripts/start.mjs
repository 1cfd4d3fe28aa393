// Installs what is missing, builds the app, and serves it together with the stand-in service. With --dev nothing is
// built, and the page shows each change at once.
import { execFileSync } from 'node:child_process'
import { installPackages } from './packages.mjs'

installPackages()
if (process.argv.includes('--dev')) {
  await import('./develop.mjs')
} else {
  for (const config of ['vite.config.ts', 'vite.service.config.ts'])
    execFileSync('npx', ['vite', 'build', '--logLevel', 'warn', '--config', config], { stdio: 'inherit' })
  const { serveApp } = await import('../dist/service/main.js')
  await serveApp().catch((error) => {
    if (error.code !== 'EADDRINUSE') throw error
    console.error(`Port ${error.port} is taken. Choose another one: PORT=${error.port + 1} npm start`)
    process.exitCode = 1
  })
}
