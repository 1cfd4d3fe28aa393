import { defineConfig } from 'vitest/config'
import { alias } from '../vite.config.ts'

/** Apart from the tests: measuring takes a while and wants the machine for itself. */
export default defineConfig({
  resolve: { alias },
  test: { include: ['e2e/**/*.bench.ts'], globalSetup: ['e2e/setup.ts'], disableConsoleIntercept: true },
})
