import { setTimeout as pause } from 'node:timers/promises'
import type { Locator, Page } from 'playwright'

/** Until then the app may ignore a second tap at the same place. */
const AIMING_MS = 1_050
const NEAR_PIXELS = 40

const lastTaps = new WeakMap<Page, { at: number; x: number; y: number }>()
let isReady = false

async function aim(target: Locator, timeout = 20_000) {
  const box = await target.boundingBox({ timeout }).catch(() => null)
  if (!box) return
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
  const last = lastTaps.get(target.page())
  const isNear = last && Math.hypot(x - last.x, y - last.y) < NEAR_PIXELS
  if (isNear) await pause(last.at + AIMING_MS - Date.now())
  lastTaps.set(target.page(), { at: Date.now(), x, y })
}

/**
 * Playwright taps faster than people can aim. If a new button is where the last one was, the app takes such a tap for the
 * second one of a double tap, so all taps of the tests wait for a moment there.
 */
export function tapLikePeople(page: Page): void {
  if (isReady) return
  isReady = true
  const locators: Pick<Locator, 'click' | 'tap'> = Object.getPrototypeOf(page.locator('html'))
  const { click, tap } = locators
  locators.click = async function (this: Locator, options) {
    await aim(this, options?.timeout)
    await click.call(this, options)
  }
  locators.tap = async function (this: Locator, options) {
    if (!options?.trial) await aim(this, options?.timeout)
    await tap.call(this, options)
  }
}
