import '@/ui/base.css'
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { guardTaps } from '@/core/router/guardTaps'
import { tap } from '@/core/testTaps'
import { FeedbackHost, showInAppBanner, showMicroChatBanner } from '.'

beforeEach(async () => {
  await render(<FeedbackHost />)
})

const banners = () => document.querySelectorAll('[role=alert]').length

function push(way: number) {
  const panel = page.getByRole('alert').element()
  const send = (type: string, y: number) =>
    panel.dispatchEvent(new PointerEvent(type, { pointerId: 1, clientX: 100, clientY: 40 + y, bubbles: true }))
  panel.setPointerCapture = () => {}
  send('pointerdown', 0)
  send('pointermove', way)
  send('pointermove', way)
  send('pointerup', way)
}

test('a newer banner replaces the one that is shown, whatever its kind', async () => {
  showInAppBanner({ title: '能量不足', message: '本次需要 12 能量' })
  await expect.element(page.getByText('本次需要 12 能量')).toBeVisible()
  showMicroChatBanner({ title: '林晚', message: '在吗' })
  await expect.element(page.getByRole('button', { name: 'vu，林晚：在吗' })).toBeVisible()
  expect(banners()).toBe(1)
})

test('swiping a banner up closes it, swiping it down does not, and a tap runs its action once', async () => {
  const onTap = vi.fn()
  showInAppBanner({ title: '新消息', onTap })
  await expect.element(page.getByRole('alert')).toBeVisible()
  push(60)
  expect((page.getByRole('alert').element() as HTMLElement).style.transform).toBe('')
  push(-29)
  await expect.poll(banners).toBe(0)
  expect(onTap).not.toHaveBeenCalled()

  showInAppBanner({ title: '新消息', onTap })
  await page.getByRole('button', { name: '新消息' }).click()
  await expect.poll(banners).toBe(0)
  expect(onTap).toHaveBeenCalledOnce()
})

test('a tap on the header just when a banner slides over it reaches the header', async () => {
  const onBack = vi.fn()
  const onTap = vi.fn()
  await render(
    <button type="button" onClick={onBack} style={{ position: 'fixed', inset: '0 0 auto', height: 80 }}>
      返回
    </button>,
  )
  // the user has just tapped the same button, such as "back" on the page before
  const stop = guardTaps(() => false)
  const tapTop = () => tap([innerWidth / 2, 40])
  tapTop()
  showMicroChatBanner({ title: '林晚', message: '在吗', onTap })
  await expect.poll(banners).toBe(1)
  tapTop()
  expect([onBack, onTap].map(({ mock }) => mock.calls.length)).toEqual([2, 0])
  await new Promise((resolve) => setTimeout(resolve, 700))
  tapTop()
  expect([onBack, onTap].map(({ mock }) => mock.calls.length)).toEqual([2, 1])
  stop()
})
