import type { Page } from 'playwright'
import { expect } from 'vitest'
import { openApp, test } from './kit'

const forceUpdate = (page: Page, meanwhile?: () => Promise<void>) =>
  page.route('**/user/getVersion', async (route) => {
    const answer = await (await route.fetch()).json()
    await meanwhile?.()
    await route.fulfill({ json: { ...answer, data: { ...answer.data, has_update: true, has_must: true } } })
  })

/** Adds an Android host that only has an installer. It is added late, because the sign-in is stored in the browser. */
const addHost = () => {
  window.tidewellHost = {
    onmessage: null,
    postMessage(text) {
      const { id, method } = JSON.parse(text)
      const result = method === 'open' ? { kind: 'noAppToOpen' } : true
      this.onmessage?.({ data: JSON.stringify({ id, result }) })
    },
  }
}

/** From now on the server has a new build, without this file of the old one. */
async function renewServer(page: Page, gone: string) {
  await page.route(`**/assets/${gone}-*`, (route) => route.fulfill({ status: 404 }))
  await page.route('/', async (route) => {
    const html = await (await route.fetch()).text()
    await route.fulfill({ contentType: 'text/html', body: html.replace(/index-[\w-]+\.js/, 'index-next.js') })
  })
}

test('back does not close a forced update, and a phone without an installer offers the download in the browser', async ({
  page,
  service,
}) => {
  await forceUpdate(page, () => page.evaluate(addHost))
  await openApp({ page, service }, { location: '/home' })
  const update = page.getByRole('button', { name: '立即更新' })
  await update.waitFor()
  await page.goBack()
  await update.tap()
  await page.getByText('未找到安装器，请改用浏览器下载安装').waitFor()
  expect(await page.getByRole('button', { name: /用浏览器下载安装|稍后再说/ }).allTextContents()).toEqual([
    '用浏览器下载安装',
  ])
  expect(await page.getByTestId('home-exit-hint').count()).toBe(0)
})

test('in a browser, an update is offered only if the server has a new build, and reloads the app', async ({
  page,
  service,
}) => {
  await forceUpdate(page)
  await openApp({ page, service }, { location: '/setting' })
  await page.getByText('检查更新').tap()
  await page.getByText('已是最新版本').waitFor()
  // the buttons slide to where the last one was, so quick taps would count as double taps
  await page.waitForTimeout(1000)
  await page.getByRole('button', { name: '好的' }).tap()
  await renewServer(page, 'none')
  await page.getByText('检查更新').tap()
  await page.getByRole('button', { name: '查看更新' }).tap()
  const update = page.getByRole('button', { name: '立即更新' })
  await update.waitFor()
  await page.unrouteAll({ behavior: 'wait' })
  await page.waitForTimeout(1000)
  await Promise.all([page.waitForEvent('load'), update.tap()])
  await page.getByText('检查更新').waitFor()
})

test('after an update of the server, opening a sheet asks for a reload, which keeps the unsent text', async ({
  page,
  service,
}) => {
  await renewServer(page, 'ChatSettingsDrawer')
  await openApp({ page, service }, { location: '/home' })
  await expect
    .poll(() => service.push('20001', { type: 'chat_message', model_id: '10001', content: '灯还亮着。' }))
    .toBe(1)
  await page.getByRole('button', { name: '灯还亮着。' }).tap()
  await page.getByTestId('chat-input').fill('其实我')
  await page.getByLabel('聊天设置').tap()
  await page.getByText('澜汀有新版本了').waitFor()
  await page.unrouteAll({ behavior: 'wait' })
  await page.getByRole('button', { name: '刷新' }).tap()
  await page.getByLabel('聊天设置').tap()
  await page.getByTestId('chat-hide-model').waitFor()
  expect(await page.getByTestId('chat-input').inputValue()).toBe('其实我')
})

test('after an update of the server, opening a page asks for a reload, and then the page opens', async ({
  page,
  service,
}) => {
  await renewServer(page, 'BlockedUsersPage')
  await openApp({ page, service }, { location: '/setting' })
  await page.getByText('拉黑列表').tap()
  await page.getByText('澜汀有新版本了').waitFor()
  await page.unrouteAll({ behavior: 'wait' })
  await page.getByRole('button', { name: '刷新' }).tap()
  await page.getByRole('button', { name: '解除' }).first().waitFor()
})
