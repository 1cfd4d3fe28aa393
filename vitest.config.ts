import react from '@vitejs/plugin-react'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { findBrowser } from './scripts/browser.mjs'
import { usedIcons } from './scripts/usedIcons.ts'
import { alias } from './vite.config.ts'

/** A busy machine is no fault of the app, and waiting ends as soon as what is awaited is there. */
const patient = { timeout: 20_000 }
/** When the machine chokes, browsers miss a tap or a frame, and short delays run out; a real fault fails every time. */
const browserRetries = 2
const unitRetries = 1

// Tests live where the users do, by one clock on every machine. `e2e/abroad.test.ts` is the one that travels.
process.env.TZ = 'Asia/Shanghai'

export default defineConfig({
  plugins: [react(), usedIcons()],
  resolve: { alias },
  test: {
    setupFiles: ['scripts/patientTests.ts'],
    // what a test prints shows only when it fails
    silent: 'passed-only',
    projects: [
      {
        // records, state holders, the client, the stand-in service: no browser
        extends: true,
        test: {
          name: 'unit',
          include: ['src/**/*.test.ts', 'service/**/*.test.ts'],
          exclude: ['src/**/*.browser.test.ts', 'node_modules/**'],
          pool: 'threads',
          testTimeout: 30_000,
          retry: unitRetries,
          expect: { poll: patient },
          sequence: { groupOrder: 0 },
        },
      },
      {
        // single pieces that need layout, touch or a canvas
        extends: true,
        // what loads later in the app must not make Vite reload the page in the middle of a test
        optimizeDeps: { include: ['react-easy-crop', 'embla-carousel-react', 'mediabunny'] },
        test: {
          name: 'parts',
          testTimeout: 30_000,
          retry: browserRetries,
          expect: { poll: patient },
          include: ['src/**/*.browser.test.{ts,tsx}'],
          sequence: { groupOrder: 1 },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: { executablePath: findBrowser() },
              contextOptions: { viewport: { width: 390, height: 844 } },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        // walks through the built app, against the stand-in service in the same process
        extends: true,
        test: {
          name: 'e2e',
          include: ['e2e/**/*.test.ts'],
          globalSetup: ['e2e/setup.ts'],
          pool: 'threads',
          isolate: false,
          testTimeout: 90_000,
          retry: browserRetries,
          maxWorkers: '100%',
          expect: { poll: patient },
          sequence: { groupOrder: 2 },
        },
      },
    ],
  },
})
