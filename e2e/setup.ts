import { execFileSync } from 'node:child_process'
import { chromium } from 'playwright'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  export interface ProvidedContext {
    browserEndpoint: string
  }
}

/** One browser for all walks; each walk gets a context of its own. */
export default async function openBrowser(project: TestProject) {
  const find = 'command -v chromium-headless-shell || command -v chromium'
  const executablePath = execFileSync('sh', ['-c', find], { encoding: 'utf8' }).trim()
  const server = await chromium.launchServer({ executablePath })
  project.provide('browserEndpoint', server.wsEndpoint())
  return () => server.close()
}
