import '@/ui/base.css'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { FeedbackHost, showSnack } from '.'

test('a message at the bottom does not cover the main button of the page', async () => {
  await render(
    <>
      <button type="button" style={{ position: 'fixed', bottom: 80, left: 0, height: 50 }}>
        开始聊天
      </button>
      <FeedbackHost />
    </>,
  )
  showSnack('操作失败，请稍后重试')
  await expect.element(page.getByText('操作失败，请稍后重试')).toBeVisible()
  const { top } = page.getByRole('button').element().getBoundingClientRect()
  // it moves up to its place
  await expect.poll(() => page.getByTestId('snack').element().getBoundingClientRect().bottom).toBeLessThan(top)
})
