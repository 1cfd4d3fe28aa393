/*
 * Mounts two remove buttons on a real page stack, one for a blank entry and one with text, and
 * clicks them in turn. The stack is there so that the question has a place to open as a dialog.
 */
import '@/ui/base.css'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { PageStack } from '@/core/router/PageStack'
import { stack } from '@/core/router/router'
import { RemoveEntryButton } from './RemoveEntryButton'

test('an entry that contains text is only removed after the user has agreed', async () => {
  const removed = vi.fn()
  // The list is built from constants, so a removal leaves both buttons on the page and nth(1)
  // stays the entry with text.
  const build = () =>
    [[' '], ['雨夜的广播']].map((texts) => (
      <RemoveEntryButton key={texts[0]} label="移除" texts={texts} onRemove={() => removed(...texts)} />
    ))
  const entry = { pattern: '/', presentation: 'plain', build } as const
  stack.setRoutes([entry], entry)
  stack.openAddress('/')
  await render(
    <div style={{ position: 'relative', height: 800 }}>
      <PageStack stack={stack} failed={() => null} />
    </div>,
  )

  await page.getByRole('button').first().click()
  // A single space is empty once trimmed, so no question comes first.
  expect(removed.mock.calls).toEqual([[' ']])
  await page.getByRole('button').nth(1).dblClick()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  expect(removed).toHaveBeenCalledTimes(1)
  await page.getByRole('button', { name: '删除', exact: true }).click()
  // Polled, because onRemove runs only after the dialog's promise has resolved.
  await expect.poll(() => removed.mock.calls).toEqual([[' '], ['雨夜的广播']])
})
