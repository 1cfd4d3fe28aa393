import { type Browser, chromium, type Page } from 'playwright'
import { test as base, expect, inject } from 'vitest'
import { type RunningService, startService } from '#service/server'
import { tapLikePeople } from './tapLikePeople'

let browser: Promise<Browser> | undefined

/**
 * The built app on a phone-sized page, with its own service. A test fails after an uncaught error in the page or a
 * malformed request.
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
    // When idle, the app prepares an invisible chat, whose fields tests would find beside the real ones.
    await context.addInitScript(() => Reflect.deleteProperty(globalThis, 'requestIdleCallback'))
    const page = await context.newPage()
    page.setDefaultTimeout(20_000)
    tapLikePeople(page)
    const errors: string[] = []
    page.on('pageerror', (error) => errors.push(error.message))
    await use(page)
    await context.close()
    expect(errors).toEqual([])
  },
})

interface Visit {
  location?: string
  /** Who is signed in; `null` for nobody. */
  phone?: string | null
  /** How long the access token still lives. */
  seconds?: number
}

/** Opens the app as somebody who has used it before. */
export async function openApp(
  { page, service }: { page: Page; service: RunningService },
  { location = '/', phone = '13800000001', seconds }: Visit = {},
) {
  // any page of the same origin except the app itself
  await page.goto('/__stand-in')
  const tokens = phone ? JSON.stringify(service.signIn(phone, seconds)) : ''
  await page.evaluate(`${inject('prepareDeviceScript')}; kit.prepareDevice(${tokens})`)
  await page.goto(location)
}
