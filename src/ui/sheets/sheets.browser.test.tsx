import '@/ui/base.css'
import { useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useBackGuard } from '@/core/router'
import { PageStack } from '@/core/router/PageStack'
import { stack } from '@/core/router/router'
import { middleOf, tap } from '@/core/testTaps'
import { AppBottomSheet, askInDialog, showAppSheet, showConfirmSheet } from '.'

beforeEach(async () => {
  const entry = { pattern: '/', presentation: 'plain', build: () => <button type="button">下面</button> } as const
  stack.setRoutes([entry], entry)
  stack.openAddress('/')
  await render(
    <div style={{ position: 'relative', height: 800 }}>
      <PageStack stack={stack} failed={() => null} />
    </div>,
  )
})
afterEach(() => stack.go('/'))

const dialogs = () => document.querySelectorAll('[role=dialog]').length

/** A touch that moves in small steps. */
async function swipe(target: Element, way: number) {
  const { left, top } = target.getBoundingClientRect()
  const send = (type: string, y: number) => {
    const touch = new Touch({ identifier: 1, target, clientX: left + 20, clientY: top + 5 + y })
    const touches = type === 'touchend' ? [] : [touch]
    target.dispatchEvent(new TouchEvent(type, { touches, changedTouches: [touch], bubbles: true, cancelable: true }))
  }
  send('touchstart', 0)
  for (let step = 1; step <= 10; step++) {
    send('touchmove', (way * step) / 10)
    await new Promise((resolve) => setTimeout(resolve, 16))
  }
  send('touchend', way)
}

function SaveOnce() {
  const [isSaving, setSaving] = useState(false)
  return (
    <button type="button" disabled={isSaving} onClick={() => setSaving(true)}>
      保存
    </button>
  )
}

function Memories({ mayLeave }: { mayLeave: () => boolean }) {
  useBackGuard(mayLeave)
  return (
    <div data-testid="lines" style={{ height: 2000 }}>
      很多行
    </div>
  )
}

test('a confirmation is true only if the user presses the confirm button', async () => {
  const ask = () => showConfirmSheet({ title: '删除这条帖子？', message: '删除后不可恢复。' })
  const answers: boolean[] = []
  for (const answer of ['删除', '取消']) {
    const asked = ask()
    await page.getByRole('button', { name: answer, exact: true }).click()
    answers.push(await asked)
  }
  const escaped = ask()
  await expect.poll(dialogs).toBe(1)
  await userEvent.keyboard('{Escape}')
  expect([...answers, await escaped]).toEqual([true, false, false])
  await expect.poll(dialogs).toBe(0)
})

test('Escape closes a sheet even if its focused button was disabled', async () => {
  const closed = showAppSheet(() => <SaveOnce />)
  await page.getByRole('button', { name: '保存' }).click()
  await expect.poll(() => document.activeElement).toBe(document.body)
  await userEvent.keyboard('{Escape}')
  expect(await closed).toBeUndefined()
})

test('the second tap of a slow double tap does not close the sheet that the first one opened', async () => {
  const button = page.getByRole('button', { name: '下面' })
  button.element().addEventListener('click', () => void showAppSheet(() => <p>菜单</p>))
  const place = middleOf(button.element())
  tap(place)
  await new Promise((resolve) => setTimeout(resolve, 350))
  tap(place)
  await new Promise((resolve) => setTimeout(resolve, 400))
  expect(dialogs()).toBe(1)
})

test('a very slow double tap does not pay in the sheet that its first tap has opened', async () => {
  const [button, pay] = [page.getByRole('button', { name: '下面' }).element(), vi.fn()]
  const sheet = () => (
    <button type="button" style={{ height: 300, width: '100%' }} onClick={pay}>
      支付
    </button>
  )
  button.addEventListener('click', () => void showAppSheet(sheet, { careful: true }), { once: true })
  if (button instanceof HTMLElement) button.style.marginTop = '650px'
  const place = middleOf(button)
  tap(place)
  await new Promise((resolve) => setTimeout(resolve, 550))
  tap(place)
  expect(pay).not.toHaveBeenCalled()
  await new Promise((resolve) => setTimeout(resolve, 500))
  tap(place)
  expect(pay).toHaveBeenCalledOnce()
})

test('a user who quickly taps the next button of a sheet presses it, also if it deletes something', async () => {
  const button = page.getByRole('button', { name: '下面' })
  const answer = new Promise((resolve) => {
    const ask = () => resolve(showConfirmSheet({ title: '删除这条帖子？', message: '删除后不可恢复。' }))
    button.element().addEventListener('click', ask, { once: true })
  })
  tap(button.element())
  await new Promise((resolve) => setTimeout(resolve, 400))
  tap(page.getByRole('button', { name: '删除', exact: true }).element())
  expect(await Promise.race([answer, new Promise((resolve) => setTimeout(resolve, 100, 'ignored'))])).toBe(true)
})

test('the second tap of a double tap does not answer the dialog below the closed one', async () => {
  const answers: string[] = []
  for (const notice of ['lower', 'upper'])
    void askInDialog({ title: '通知', message: notice, actions: [{ label: '我知道了', value: notice }] }).then(
      (answer) => answers.push(String(answer)),
    )
  await expect.poll(dialogs).toBe(2)
  await new Promise((resolve) => setTimeout(resolve, 400))
  await page.getByRole('button', { name: '我知道了' }).dblClick({ delay: 40 })
  await new Promise((resolve) => setTimeout(resolve, 600))
  expect([answers, dialogs()]).toEqual([['upper'], 1])
  await page.getByRole('button', { name: '我知道了' }).click()
  await expect.poll(() => answers).toEqual(['upper', 'lower'])
})

test('pulling a sheet down closes it, unless its content can scroll or a guard prevents it', async () => {
  const mayLeave = vi.fn(() => false)
  const closed = showAppSheet(() => (
    <AppBottomSheet title="记忆">
      <Memories mayLeave={mayLeave} />
    </AppBottomSheet>
  ))
  const lines = page.getByTestId('lines')
  await expect.element(lines).toBeVisible()
  const list = lines.element().parentElement as HTMLElement
  const panel = page.getByRole('dialog').element() as HTMLElement

  list.scrollTop = 300
  await swipe(list, 400)
  expect(mayLeave).not.toHaveBeenCalled()

  list.scrollTop = 0
  await swipe(list, 400)
  await expect.poll(() => panel.style.transform).toBe('')
  expect(mayLeave).toHaveBeenCalledOnce()
  expect(dialogs()).toBe(1)

  mayLeave.mockReturnValue(true)
  await swipe(list, 400)
  expect(await closed).toBeUndefined()
  await expect.poll(dialogs).toBe(0)
})
