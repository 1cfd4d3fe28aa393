import '@/ui/base.css'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { PageStack } from '@/core/router/PageStack'
import { stack } from '@/core/router/router'
import { createRestoredWork, RestoredNotice } from '.'

test('what came back is only given up after a question', async () => {
  let undone = 0
  const restored = createRestoredWork(() => undone++)
  const entry = { pattern: '/', presentation: 'plain', build: () => <RestoredNotice restored={restored} /> } as const
  stack.setRoutes([entry], entry)
  stack.openAddress('/')
  await render(
    <div style={{ position: 'relative', height: 600 }}>
      <PageStack stack={stack} failed={() => null} />
    </div>,
  )

  await page.getByText('不用了').click()
  await page.getByRole('button', { name: '取消' }).click()
  expect(undone).toBe(0)
  await page.getByText('不用了').click()
  await page.getByRole('button', { name: '去掉' }).click()
  await expect.poll(() => undone).toBe(1)
  await expect.element(page.getByRole('status')).not.toBeInTheDocument()
})
