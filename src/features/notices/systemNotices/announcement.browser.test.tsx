/*
 * Runs the announcement dialog in a real browser and checks its answer for three combinations of
 * button and tick box. A page stack with a single catch-all route gives the dialog a place to
 * appear in.
 */
import '@/ui/base.css'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { PageStack } from '@/core/router/PageStack'
import { stack } from '@/core/router/router'
import { showAnnouncementDialog } from '.'

test('an announcement is only dismissed for good if its box is ticked and its main button pressed', async () => {
  const entry = { pattern: '*', presentation: 'plain', build: () => null } as const
  stack.setRoutes([entry], entry)
  stack.openAddress('/')
  await render(
    <div style={{ position: 'relative', height: 800 }}>
      <PageStack stack={stack} failed={() => null} />
    </div>,
  )
  const answer = async (button: string, isTicked: boolean) => {
    // This route isn't among those that a jump may open, so the main button reads "我知道了" and
    // pressing it doesn't navigate.
    const jump = { kind: 'route', value: '/nowhere' } as const
    const answered = showAnnouncementDialog({ title: '海港节', content: '来看烟火', imageUrl: '', jump })
    if (isTicked) await page.getByRole('checkbox').click()
    await page.getByRole('button', { name: button }).click()
    const isDone = await answered
    // The next round finds its buttons by name, so the old dialog has to be gone from the page
    // first.
    await expect.poll(() => document.querySelectorAll('[role=dialog]').length).toBe(0)
    return isDone
  }
  expect(await answer('稍后再看', true)).toBe(false)
  expect(await answer('我知道了', false)).toBe(false)
  expect(await answer('我知道了', true)).toBe(true)
})
