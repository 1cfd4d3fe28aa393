import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright'
import { build } from 'vite'
import type { TestProject } from 'vitest/node'
import { findBrowser } from '../scripts/browser.mjs'
import { alias } from '../vite.config.ts'

declare module 'vitest' {
  export interface ProvidedContext {
    browserEndpoint: string
    /**
     * A script that defines `kit` (`prepareDevice.ts`) in a page. It uses the app's own code, so that tests don't depend on
     * how the app stores things.
     */
    prepareDeviceScript: string
  }
}

export async function bundlePrepareDevice(): Promise<string> {
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    resolve: { alias },
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      lib: { entry: fileURLToPath(new URL('prepareDevice.ts', import.meta.url)), formats: ['iife'], name: 'kit' },
    },
  })
  const [output] = [result].flat()
  if (!output || !('output' in output)) throw new Error('no script was made')
  return output.output[0].code
}

/** A simulated microphone, which calls need. */
export const BROWSER_ARGS = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream']

/** Starts one browser for all tests. Each test gets its own context. */
export default async function openBrowser(project: TestProject) {
  const [server, script] = await Promise.all([
    chromium.launchServer({ executablePath: findBrowser(), args: BROWSER_ARGS }),
    bundlePrepareDevice(),
  ])
  project.provide('browserEndpoint', server.wsEndpoint())
  project.provide('prepareDeviceScript', script)
  return () => server.close()
}
