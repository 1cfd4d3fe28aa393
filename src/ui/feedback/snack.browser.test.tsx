import '@/ui/base.css'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { PageStack } from '@/core/router/PageStack'
import { stack } from '@/core/router/router'
import { FeedbackHost, showSnack, showToast } from '.'

const MainButton = ({ label }: { label: string }) => (
  <button type="button" style={{ position: 'fixed', bottom: 80, left: 0, width: '100%', height: 50 }}>
    {label}
  </button>
)

/** The message moves to its place, so this waits. */
async function expectAbove(label: string) {
  const { top } = page.getByRole('button', { name: label }).element().getBoundingClientRect()
  await expect.poll(() => page.getByTestId('snack').element().getBoundingClientRect().bottom).toBeLessThan(top)
}

test('a message at the bottom does not cover the main button of the page', async () => {
  await render(
    <>
      <MainButton label="开始聊天" />
      <FeedbackHost />
    </>,
  )
  showSnack('操作失败，请稍后重试')
  await expect.element(page.getByText('操作失败，请稍后重试')).toBeVisible()
  await expectAbove('开始聊天')
})

const rest = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

async function openPages() {
  const entry = (pattern: string, view: React.ReactNode) =>
    ({ pattern, presentation: 'standard', build: () => view }) as const
  const first = entry('/', null)
  stack.setRoutes([first, entry('/table', <MainButton label="出牌" />)], first)
  stack.openAddress('/')
  await render(
    <>
      <div style={{ position: 'relative', height: '100vh' }}>
        <PageStack stack={stack} failed={() => null} />
      </div>
      <FeedbackHost />
    </>,
  )
}

test('a message does not cover the main button of a page that opens after it', async () => {
  await openPages()
  showSnack('你有一局还没打完')
  await expect.element(page.getByText('你有一局还没打完')).toBeVisible()
  // by now, the message has found its first place
  await rest(400)
  void stack.push('/table')
  await expect.element(page.getByRole('button', { name: '出牌' })).toBeVisible()
  await expectAbove('出牌')
})

function PageWithPanel() {
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        灵感
      </button>
      {isOpen && <MainButton label="第一条灵感" />}
    </>
  )
}

test('a message does not cover a panel that the user opens within the page', async () => {
  await render(
    <>
      <PageWithPanel />
      <FeedbackHost />
    </>,
  )
  showSnack('你写的内容已被替换')
  await expect.element(page.getByText('你写的内容已被替换')).toBeVisible()
  // by now, the message has found its first place
  await rest(400)
  await page.getByRole('button', { name: '灵感', exact: true }).click()
  await expectAbove('第一条灵感')
})

test('a message disappears sooner if a dialog opens later, but not if the dialog opens together with it', async () => {
  await openPages()
  const isShown = () => page.getByTestId('toast').elements().length > 0
  showToast('商品名称含有敏感词')
  const form = stack.present(() => <p>编辑商品</p>)
  await rest(1600)
  expect(isShown()).toBe(true)
  await stack.pressBack()
  await form
  showToast('已复制')
  await rest(600)
  void stack.present(() => <p>消息操作</p>)
  await rest(1000)
  expect(isShown()).toBe(false)
})
