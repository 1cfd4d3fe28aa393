import { type Browser, chromium, type Page } from 'playwright'
import { test as base, expect, inject } from 'vitest'
import { type RunningService, startService } from '#service/server'

let browser: Promise<Browser> | undefined

/**
 * The built app on a phone-sized page, with a service of its own. An error that nobody caught in the page and a
 * request that the app got wrong both fail the walk.
 */
export const test = base.extend<{ service: RunningService; page: Page }>({
  // biome-ignore lint/correctness/noEmptyPattern: the runner reads the pattern
  service: async ({}, use) => {
    const service = await startService()
    await use(service)
    await service.stop()
    expect(service.wrongRequests()).toEqual([])
  },
  page: async ({ service }, use) => {
    browser ??= chromium.connect(inject('browserEndpoint'))
    const context = await (await browser).newContext({
      baseURL: service.url,
      viewport: { width: 390, height: 844 },
      locale: 'zh-CN',
      hasTouch: true,
      isMobile: true,
    })
    const page = await context.newPage()
    page.setDefaultTimeout(5000)
    const errors: string[] = []
    page.on('pageerror', (error) => errors.push(error.message))
    await use(page)
    await context.close()
    expect(errors).toEqual([])
  },
})
