import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright'
import { expect } from 'vitest'
import type { RunningService } from '#service/server'
import { openApp, test } from './kit'

/** A page with links that make going back difficult. */
const LINKS = `
  <a href="#a">往下</a>
  <button onclick="history.pushState({}, '', '#b')">记一步</button>
  <a href="/next">下一页</a>
  <a href="/sendsOn">绕路</a>
  <a href="weixin://pay">微信支付</a>
  <a href="tel:10086">打电话</a>`

async function openSite({ page, service }: { page: Page; service: RunningService }) {
  const site = createServer(({ url }, answer) => {
    const script =
      url === '/sendsOn' ? `<script>onload = () => setTimeout(() => { location = '/end' }, 50)</script>` : ''
    answer.setHeader('content-type', 'text/html; charset=utf-8').end(`<h1>${url}</h1>${LINKS}${script}`)
  })
  await new Promise<void>((ready) => site.listen(0, '127.0.0.1', ready))
  const address = `http://127.0.0.1:${(site.address() as AddressInfo).port}/event`
  await openApp({ page, service }, { location: '/home' })
  const frame = page.getByTestId('web-page')
  const inside = frame.frameLocator('iframe').frameLocator('iframe')
  let noticeId = 0
  const open = async () => {
    const jump = { jump_type: 'URL', jump_value: address }
    const notice = { type: 'urgent_notice', noticeId: `letter${++noticeId}`, title: '夏日来信', ...jump }
    await expect.poll(() => service.push('20001', notice)).toBeTruthy()
    await page.getByRole('button', { name: '查看活动' }).tap()
    await inside.getByRole('heading', { name: '/event' }).waitFor()
  }
  return {
    open,
    tap: (name: string) => inside.getByText(name).tap(),
    shows: (path: string) => inside.getByRole('heading', { name: path }).waitFor(),
    back: () => page.getByRole('button', { name: '返回' }).last().tap(),
    isLeft: async () => {
      await frame.waitFor({ state: 'detached' })
      expect(new URL(page.url()).pathname).toBe('/home')
    },
    close: () => new Promise((done) => site.close(done).closeAllConnections()),
  }
}

test('"←" and the back key leave an activity page even if it has added history entries', async ({ page, service }) => {
  const site = await openSite({ page, service })
  const pressKey = () => page.evaluate(() => history.back())
  await site.open()
  for (const step of ['往下', '记一步']) await site.tap(step)
  await site.back()
  await site.isLeft()

  await site.open()
  await site.tap('记一步')
  await pressKey()
  await page.waitForTimeout(300)
  await pressKey()
  await site.isLeft()

  await site.open()
  await site.tap('下一页')
  await site.shows('/next')
  await site.back()
  await site.shows('/event')
  await site.tap('绕路')
  await site.shows('/end')
  await site.back()
  await page.waitForTimeout(500)
  await site.shows('/end')
  await site.back()
  await site.isLeft()
  // the page has left no history entries
  await page.goBack()
  await page.getByTestId('home-exit-hint').waitFor()
  await site.close()
})

test('links to other apps, like payments or phone calls, do nothing in an activity page', async ({ page, service }) => {
  const site = await openSite({ page, service })
  await site.open()
  await site.tap('微信支付')
  await site.tap('打电话')
  await page.waitForTimeout(500)
  await site.shows('/event')
  await site.back()
  await site.isLeft()
  await site.close()
})
