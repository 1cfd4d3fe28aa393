/*
 * Puts chosen HTML into an agent's replies and checks what such pages can do inside the app, how a
 * finished card turns into a picture, and how another website is shown and left again.
 * `openReplies` writes the replies into the service's state and reaches the chat through a pushed
 * notice. Harm is observed in two places: `openOtherSite` lists the requests that reach a foreign
 * server, and `watchHarm` lists messages, dialogs and popups. Both are started before the app
 * opens, since the replies contain the server's address and the listener must exist before any
 * reply runs.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright'
import { expect } from 'vitest'
import type { RunningService } from '#service/server'
import { openApp, test } from './kit'

const AGENT = '10001'

interface Walk {
  page: Page
  service: RunningService
}

/** A chat with only these replies. */
async function openReplies({ page, service }: Walk, texts: readonly string[]) {
  const { messages } = service.state.chatOf('20001', AGENT)
  // All replies are made in the same moment, so the index is added to give each a later time and
  // keep their order.
  const replies = texts.map((text, index) => ({
    id: service.state.nextId(),
    from: 'agent' as const,
    text,
    createdAt: Date.now() + index,
  }))
  // Empties and refills the same array, because a new one assigned here would not reach the chat
  // that the service holds.
  messages.splice(0, messages.length, ...replies)
  await openApp({ page, service }, { location: '/home' })
  const notice = { type: 'chat_message', model_id: AGENT, sender_name: '沈砚', content: '灯还亮着。' }
  // The push is repeated until it reports success, as the app may not be connected yet right after
  // loading.
  await expect.poll(() => service.push('20001', notice)).toBeTruthy()
  await page.getByRole('button', { name: '灯还亮着。' }).click()
  await page.getByTestId('chat-html').last().waitFor()
}

/** Starts another website, which records all requests. */
async function openOtherSite() {
  const calls: string[] = []
  // Each answer is a link that shows the requested path and leads to `/next`, so a test can tell
  // by the link's name which page it is on.
  const site = createServer(({ url }, answer) => {
    calls.push(url ?? '')
    answer.setHeader('content-type', 'text/html').end(`<a href="/next">${url}</a>`)
  })
  // Port 0 lets the system choose a free port, which `address` reads afterwards. It has no value
  // before the server listens.
  await new Promise<void>((ready) => site.listen(0, '127.0.0.1', ready))
  // `close` alone waits for connections that the browser keeps open. Ending them right after it
  // lets the promise resolve.
  const close = () => new Promise((done) => site.close(done).closeAllConnections())
  return { address: `http://127.0.0.1:${(site.address() as AddressInfo).port}`, calls, close }
}

/** Replies of an agent that may not run scripts. `ran(…)` reports to the app that a script ran. */
const hostileTexts = (far: string): Record<string, string> => {
  // The name in the message tells which reply ran its script. Only single quotes are used, so the
  // call fits into the double-quoted attributes below.
  const ran = (name: string) => `top.postMessage('ran:${name}','*')`
  return {
    script: `<script>${ran('script')}</script>`,
    handler: `<img src="x" onerror="${ran('handler')}">`,
    glued: `<img src="x"onerror=${ran('glued')}>`,
    svgSlash: `<svg/onload=${ran('svgSlash')}>`,
    svgScript: `<svg><script>${ran('svgScript')}</script><animate onbegin="${ran('svgScript')}" attributeName=x dur=1s></svg>`,
    toggle: `<details open ontoggle="${ran('toggle')}"><summary>a</summary></details>`,
    link: `<a id="tap" href="java&#10;script:${ran('link')}">tap</a>`,
    frame: `<iframe src="javascript:${ran('frame')}"></iframe><iframe src="${far}/frame"></iframe>`,
    srcdoc: `<iframe srcdoc="<script>${ran('srcdoc')}</script>"></iframe>`,
    object: `<object data="${far}/object"></object><embed src="${far}/embed">`,
    refresh: `<meta http-equiv="refresh" content="0;url=${far}/refresh">`,
    base: `<base href="${far}/"><img src="base.png"><link rel="stylesheet" href="${far}/link.css">`,
    form: `<form action="${far}/form"><input autofocus><button id="tap">tap</button></form>`,
    media: `<img src="${far}/img"><video poster="${far}/poster" src="${far}/video"></video><svg><image href="${far}/svg"/></svg>`,
    styles: `<style>@import "${far}/import";@font-face{font-family:a;src:url(${far}/font)}p{font-family:a;background:url(${far}/back)}</style><p>a</p>`,
    covers: '<div style="position:fixed;inset:-999px;z-index:9999;background:red"></div>',
    huge: '<div style="height:9000000px">a</div>',
    follows: '<div style="min-height:100vh">a</div>',
    flips:
      '<style>p{height:90px}@media(min-height:200px){p{height:20px}}@media(max-height:199px){p{height:400px}}</style><p>a</p>',
    unclosed: 'a<!-- <plaintext></div></body></html>',
    many: '<p>a</p>'.repeat(100_000),
    // ten million shapes in eighty tags
    copies: `<svg><rect id="c0"/>${[0, 1, 2, 3, 4, 5, 6].map((index) => `<g id="c${index + 1}">${`<use href="#c${index}"/>`.repeat(10)}</g>`).join('')}</svg>`,
  }
}

/** Scripts of an agent that may run them: they must still not take over the app. */
const hostileScripts = (far: string, own: string): Record<string, string> => ({
  control: "top.postMessage('ran:control','*')",
  // a page that navigates by such addresses still gets all events
  addresses: `const steps = []
    onhashchange = () => { steps.push(location.hash); if (steps.length === 3) top.postMessage('heard:' + steps, '*') }
    setTimeout(() => { location.hash = 'a' }, 300)
    setTimeout(() => { location.hash = 'b' }, 600)
    setTimeout(() => { location.hash = 'c' }, 900)`,
  reading: `for (const read of [() => top.document.body, () => top.localStorage.x, () => top.tidewellHost, () => document.cookie])
    try { read(); top.postMessage('read:' + read, '*') } catch {}`,
  leaving: `try { top.location = '${far}/top' } catch {}; open('${far}/popup'); alert(1)`,
  gone: `location = '${far}/gone'`,
  app: `location = '${own}/home'`,
  steps: "for (let i = 0; i < 20; i++) history.pushState(0, ''); history.go(-25)",
  address: 'setTimeout(() => { for (let n = 0; n < 20; n++) location.hash = n }, 300)',
  presses: "setInterval(() => parent.postMessage({ pressed: { x: 5, y: 5 } }, '*'), 100)",
  heights: "for (const height of [-5, NaN, 1e9, '9', {}, 0]) parent.postMessage({ height }, '*')",
  siblings:
    "for (let i = 0; i < top.length; i++) top[i].postMessage({ page: { css: '', authorCss: '', body: 'taken' } }, '*')",
  flood: 'setInterval(() => { for (let i = 0; i < 2000; i++) parent.postMessage({ height: i }, "*") })',
  focus: 'setInterval(() => { focus(); document.querySelector("input").focus() }, 50)',
})

/** Records what the pages tell the app, and everything that they should never manage to do. */
async function watchHarm(page: Page) {
  // The caller gets this list at once and reads it at the end of the test; the listeners go on
  // adding to it.
  const harm: string[] = []
  page.on('dialog', (dialog) => void dialog.dismiss().then(() => harm.push('dialog')))
  page.on('popup', () => harm.push('popup'))
  // Lets the listener inside the page hand its texts to this process, where the list is kept.
  await page.exposeFunction('noteMessage', (text: string) => void harm.push(text))
  await page.addInitScript(() => {
    // Init scripts run in every frame. The stored value and the listener belong to the app's own
    // window only, as the replies are in frames.
    if (window !== top) return
    // Something to find for the `reading` script, which sends a message for each read that
    // succeeds.
    localStorage.x = 'secret'
    // Only texts are recorded. The objects with heights or presses that pages send to the app are
    // not harm in themselves.
    addEventListener('message', ({ data }) => typeof data === 'string' && Reflect.get(window, 'noteMessage')(data))
  })
  return harm
}

test('hostile HTML in replies cannot run scripts, load anything from other sites or navigate', async ({
  page,
  service,
}) => {
  const site = await openOtherSite()
  const harm = await watchHarm(page)
  const texts = Object.values(hostileTexts(site.address))
  await openReplies(
    { page, service },
    texts.map((text) => `<div>${text}</div>`),
  )
  // Taken once the chat is open, so any entry that a reply adds to the history later shows as a
  // difference at the end.
  const steps = await page.evaluate(() => history.length)
  const list = page.getByTestId('chat-messages')
  let isAtTop = false
  // Goes up through the chat in steps of 400 pixels and rests at each, so every reply comes into
  // view and has time to act. The loop ends when a step no longer changes the scroll position.
  while (!isAtTop) {
    await page.waitForTimeout(700)
    for (const frame of page.frames()) {
      if (frame === page.mainFrame()) continue
      // a page that no longer changes has been replaced by a picture
      const target = await frame.$('#tap').catch(() => null)
      // Some replies act only when tapped. The frame may vanish or the element may be covered
      // meanwhile, so a failed click is ignored.
      await target?.click({ timeout: 500 }).catch(() => {})
    }
    isAtTop = await list.evaluate((box) => {
      const before = box.scrollTop
      box.scrollBy(0, -400)
      return box.scrollTop === before
    })
  }
  // Checked only after the whole list has been passed: no message, dialog or popup, no request to
  // the other site, and no new history entry.
  expect(harm).toEqual([])
  expect(site.calls).toEqual([])
  expect(await page.evaluate(() => history.length)).toBe(steps)
  await site.close()
})

test("scripts that an agent may run cannot read the app's data, take the focus or block going back", async ({
  page,
  service,
}) => {
  const site = await openOtherSite()
  const harm = await watchHarm(page)
  const agent = service.state.agents.get(AGENT)
  // Must be set before `openReplies` loads the app, so that the replies are shown with the
  // permission.
  if (agent) agent.allowsScripts = true
  const scripts = Object.values(hostileScripts(site.address, service.url))
  await openReplies(
    { page, service },
    scripts.map((script) => `<div><input><script>${script}</script></div>`),
  )
  // The `focus` script tries to take the focus away every 50 milliseconds, and the check for a
  // TEXTAREA below shows whether it stayed here.
  await page.getByTestId('chat-input').focus()
  await page.waitForTimeout(1500)
  // the first messages are above the visible part
  await page.getByTestId('chat-messages').evaluate((box) => box.scrollTo(0, -1e6))
  // These two messages are wanted. They prove that scripts do run and that their messages arrive,
  // so the absence of all others means something.
  await expect.poll(() => harm).toContain('ran:control')
  await expect.poll(() => harm).toContain('heard:#a,#b,#c')
  await page.waitForTimeout(1000)
  // Sorted because the order of arrival is open. Each message must be there exactly once, and
  // nothing else: no successful read, dialog or popup.
  expect(harm.sort()).toEqual(['heard:#a,#b,#c', 'ran:control'])
  expect(site.calls).toEqual([])
  const state = await page.evaluate(() => [location.pathname, document.activeElement?.tagName])
  expect(state).toEqual(['/chat', 'TEXTAREA'])
  // The `presses` script reports a press ten times a second, but without a finger on the page no
  // menu may open.
  expect(await page.getByRole('menu').count()).toBe(0)
  const words = await Promise.all(page.frames().map((frame) => frame.locator('body').innerText()))
  // The `siblings` script sends this word to all other frames as their new content, and none may
  // show it.
  expect(words.join()).not.toContain('taken')
  // each page adds twenty history entries, and on a busy machine the last ones may not be undone yet
  for (let presses = 0; presses < 3 && new URL(page.url()).pathname !== '/home'; presses++) {
    await page.evaluate(() => history.back())
    // A press that does not reach the home page within four seconds is no failure yet; the loop
    // presses again, three times at most.
    await page.waitForURL('**/home', { timeout: 4000 }).catch(() => {})
  }
  expect(new URL(page.url()).pathname).toBe('/home')
  await site.close()
})

test('a finished HTML card becomes a picture, and tapping a block in it opens the block in place', async ({
  page,
  service,
}) => {
  await openReplies({ page, service }, ['<div>第一页</div>'])
  await page.getByTestId('chat-input').fill('#卡片')
  await page.getByTestId('send_btn').click()
  // the picture's description is the text of the page, so this page is finished
  const picture = page.getByRole('img', { name: /看清台阶。$/ })
  const card = page.getByTestId('chat-html').last()
  await picture.waitFor()
  const height = await picture.evaluate(({ clientHeight }) => clientHeight)
  // the buttons under the finished reply have appeared, too
  await page.waitForTimeout(1000)
  // Measured after the buttons have appeared, since they could move the card and spoil the
  // comparison below.
  const before = await card.boundingBox()
  // Taps 50 pixels above the lower edge, where the closed block is. For a picture 400 pixels high
  // that is y = 350, and the opened card must then be higher than 450.
  await picture.tap({ position: { x: 60, y: height - 50 } })
  await expect.poll(async () => (await card.boundingBox())?.height).toBeGreaterThan(height + 50)
  // The card must grow downwards: if its upper edge moved, the tapped block would jump away under
  // the finger.
  expect((await card.boundingBox())?.y).toBe(before?.y)
})

test('another website opens inside the app, and back first goes through the pages of that website', async ({
  page,
  service,
}) => {
  const site = await openOtherSite()
  await openApp({ page, service }, { location: '/home' })
  const notice = { type: 'urgent_notice', title: '夏日来信', jump_type: 'URL', jump_value: `${site.address}/event` }
  await expect.poll(() => service.push('20001', notice)).toBeTruthy()
  await page.getByRole('button', { name: '查看活动' }).click()
  // The website is in a frame within a frame, so both have to be passed to reach its links.
  const inside = page.getByTestId('web-page').frameLocator('iframe').frameLocator('iframe')
  await inside.getByRole('link', { name: '/event' }).click()
  await inside.getByRole('link', { name: '/next' }).waitFor()
  await page.evaluate(() => history.back())
  // The first step back must have arrived at `/event` before the second is made, which then closes
  // the page itself.
  await inside.getByRole('link', { name: '/event' }).waitFor()
  await page.evaluate(() => history.back())
  await page.getByTestId('web-page').waitFor({ state: 'detached' })
  await site.close()
})
