/*
 * Draws the tag page in a real browser at the size of a phone and checks that selecting a tag
 * doesn't shift the presets, so the next tap still hits its target.
 */
import '@/ui/base.css'
import { afterEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { PageStack } from '@/core/router/PageStack'
import { stack } from '@/core/router/router'
import TagPickerPage from './TagPickerPage'

afterEach(() => stack.go('/'))

test('tags stay where they are while the user selects one after the other', async () => {
  await page.viewport(390, 844)
  const entry = { pattern: '/', presentation: 'plain', build: () => <TagPickerPage tags={[]} /> } as const
  stack.setRoutes([entry], entry)
  stack.openAddress('/')
  await render(
    <div style={{ position: 'relative', height: '100vh' }}>
      <PageStack stack={stack} failed={() => null} />
    </div>,
  )
  const tagOf = (name: string) => page.getByRole('button', { name, exact: true })
  await expect.element(tagOf('高冷')).toBeVisible()
  // toJSON gives a plain object, whose numbers toEqual can compare.
  const placeOf = (name: string) => tagOf(name).element().getBoundingClientRect().toJSON()
  const before = ['高冷', '青梅竹马'].map(placeOf)
  await tagOf('温柔').click()
  // Waits until the selection is drawn, or the old layout might be measured twice.
  await expect.element(tagOf('温柔')).toHaveAttribute('aria-pressed', 'true')
  expect(['高冷', '青梅竹马'].map(placeOf)).toEqual(before)
})
