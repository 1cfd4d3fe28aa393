/*
 * Tests the frames that show pages by authors. showFrame plays the part of the app: it waits until
 * the frame is ready, posts the page with its key, and collects messages until a height arrives.
 * One test looks for the key in these messages, the other reads the computed styles inside the
 * frame.
 */
import type { Page } from 'playwright'
import { expect } from 'vitest'
import type { FrameMode, FramePage } from '@/shared/frames'
import { test } from './kit'

/** Shows a page in a frame like the app does, and returns what it reported when it was shown. */
async function showFrame(page: Page, mode: FrameMode, part: Partial<FramePage>) {
  await page.goto('/__stand-in')
  const order = { key: 'secret', page: { css: '', authorCss: '', body: '', scrolls: false, ...part } }
  // The function runs in the browser and can't see the test's variables, so the address and the
  // order are passed in.
  return page.evaluate(
    ({ address, order }) =>
      new Promise<unknown[]>((done) => {
        const frame = document.createElement('iframe')
        const told: unknown[] = []
        // The listener is added before the frame gets its address, so the ready message can't be
        // missed.
        addEventListener('message', ({ data }) => {
          told.push(data)
          if (data.ready) frame.contentWindow?.postMessage(order, '*')
          if (data.height) done(told)
        })
        frame.src = address
        document.body.replaceChildren(frame)
      }),
    { address: `/frames/${mode}`, order },
  )
}

test('scripts in a page cannot read the key that proves a real touch', async ({ page }) => {
  const steal = "<script>parent.postMessage({ key: self.__ciPage?.key ?? 'nothing' }, '*')</script>"
  const told = await showFrame(page, 'scripts', { authorCss: `a{}</style/>${steal}`, body: `<p>晚安</p>${steal}` })
  // Shows that a script did run and found no key. Without this, the next check would also pass if
  // no script had run.
  expect(told).toContainEqual({ key: 'nothing' })
  expect(JSON.stringify(told)).not.toContain('secret')
})

test('styles that are slow to draw are removed from large pages and kept on small ones', async ({ page }) => {
  const styleOf = async (part: Partial<FramePage>) => {
    await showFrame(page, 'closed', part)
    // The first entry is the page itself, the second is the frame.
    return page.frames()[1]?.evaluate(() => {
      const { filter, columnWidth } = getComputedStyle(document.querySelector('b') as Element)
      return [filter, columnWidth]
    })
  }
  const blurred = (count: number) => ({
    authorCss: 'b{filter:blur(2px) !important}',
    body: '<b style="columns:9px">雾</b>'.repeat(count),
  })
  expect(await styleOf(blurred(3))).toEqual(['blur(2px)', '9px'])
  expect(await styleOf(blurred(300))).toEqual(['none', 'auto'])
  // A single element can be too large as well: three characters repeated 9000 times make 27,000,
  // and even an important inline style is then removed.
  expect(await styleOf({ body: `<b style="columns:1px !important">${'海风 '.repeat(9000)}</b>` })).toEqual([
    'none',
    'auto',
  ])
})
