/*
 * Renders the poll editor as a route of a real `PageStack` and checks that removing a started poll
 * needs a confirmation.
 */
import '@/ui/base.css'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { PageStack } from '@/core/router/PageStack'
import { stack } from '@/core/router/router'
import { PollEditor } from './PollEditor'
import type { PostComposer } from './postComposer'

test('a poll that the user has begun to write is only removed after a question', async () => {
  const removePoll = vi.fn()
  const composer = { removePoll } as Partial<PostComposer> as PostComposer
  // The question is empty, so the one filled option alone has to trigger the dialog.
  const poll = { question: '', options: ['退潮', ''] }
  const build = () => <PollEditor composer={composer} poll={poll} question={null} />
  const entry = { pattern: '/', presentation: 'plain', build } as const
  stack.setRoutes([entry], entry)
  stack.openAddress('/')
  await render(
    <div style={{ position: 'relative', height: 800 }}>
      <PageStack stack={stack} failed={() => null} />
    </div>,
  )

  await page.getByRole('button', { name: '移除' }).click()
  await expect.element(page.getByRole('dialog')).toBeVisible()
  expect(removePoll).not.toHaveBeenCalled()
  // `exact` matters because option buttons have names that begin with the same word, like '删除选项
  // 1'.
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await expect.poll(() => removePoll).toHaveBeenCalledOnce()
})
