// Measures the production build in Chromium, as on a slow phone with "4G".
//
//   npm run bench                        what people do every day; takes less than three minutes
//   npm run bench -- --before FOLDER     compares with another build ("dist/app" of another commit)
//   npm run bench -- --build FOLDER      an existing build
//   npm run bench -- --only start,tabs   only these parts
//   npm run bench -- --deep              very long chats, chats full of HTML, a thousand conversations or posts
import { execFileSync } from 'node:child_process'
import { parseArgs } from 'node:util'
import { measureCards } from './benchCards.mjs'
import { measureOpenings, measureReading } from './benchChat.mjs'
import { measureDay } from './benchDay.mjs'
import { measureDesktop } from './benchDesktop.mjs'
import { measureFeed, measureShelf } from './benchFeed.mjs'
import { measureLive } from './benchLive.mjs'
import { measureMessages } from './benchMessages.mjs'
import { phoneMaker } from './benchPhone.mjs'
import { measureTap } from './benchTap.mjs'
import { findBrowser, installBrowser } from './browser.mjs'
import { installPackages } from './packages.mjs'

const slowdown = 4
const text = { type: 'string' }
const { values: options } = parseArgs({ options: { before: text, build: text, only: text, deep: { type: 'boolean' } } })
const { before, build: ready, deep } = options
const only = options.only?.split(',')

installPackages()
await installBrowser()
if (!ready) execFileSync('npx', ['vite', 'build', '--logLevel', 'warn'], { stdio: 'inherit' })

const { createServer } = await import('vite')
const { chromium } = await import('playwright')
const vite = await createServer({ appType: 'custom', logLevel: 'error', server: { middlewareMode: true, ws: false } })
const { startService } = await vite.ssrLoadModule('/service/server.ts')
const { builtPages } = await vite.ssrLoadModule('/service/http/pages.ts')
const { bundlePrepareDevice } = await vite.ssrLoadModule('/e2e/setup.ts')
const { writeSceneCard: writeCard } = await vite.ssrLoadModule('/service/world/agentHtml.ts')
const { microShelf: shelfOf } = await vite.ssrLoadModule('/service/shared/phone/microShelf.ts')
const { storyBook, WINDOW } = await vite.ssrLoadModule('/service/shared/storyBook.ts')
const { fillLongChat } = await vite.ssrLoadModule('/service/world/longChat.ts')
const liveRooms = await vite.ssrLoadModule('/service/shared/liveRooms.ts')
const script = await bundlePrepareDevice()
const launch = (flags) => chromium.launch({ executablePath: findBrowser(), args: [`--js-flags=${flags}`] })
// Without this flag the engine parses a third of the start's code again, only to tell the developer tools which line
// has sent a request.
const browser = await launch('--no-enable-lazy-source-positions')
// Without compiled machine code, which would count as memory although it is no leak.
const plainBrowser = await launch('--no-opt --no-maglev --no-sparkplug')

/** Serves a build together with its own stand-in. */
async function serveBuild(folder) {
  const service = await startService({ pages: builtPages(folder) })
  const openPhone = phoneMaker({ service, script, browser })
  const tools = { service, browser, plainBrowser, openPhone, slowdown, writeCard, fillLongChat, shelfOf, liveRooms }
  return { tools, day: await measureDay(tools) }
}

const ms = (time) => `${time.toFixed(0)} ms`
const kB = (size) => `${size.toFixed(0)} kB`
const both = ({ time, work }) => `${ms(time)} (${work.toFixed(0)})`
const frames = ({ worst, ...most }) => `${both(most)}, worst ${both(worst)}`
const growth = ({ before, after }) => `${before.toFixed(1)} → ${after.toFixed(1)} MB`

/** The heaviest screen of each feature. They are opened by going back, as after a reload. */
const SCREENS = {
  '/stories': '故事',
  '/stories/editor': '故事编辑器',
  '/createAgent': '创建智能体',
  '/createCard': '创建卡片',
  '/createPost': '发帖',
  '/store': '商店',
  '/equipmentCenter': '装扮',
  '/energyPage': '能量',
  '/rank': '排行榜',
  '/globalSetting': '人设',
  '/history': '历史记录',
}

/** Makes a story that was played for a long time, and returns its location. */
function playStory({ state }) {
  const save = storyBook(state, Date.now).begin(state.people.get('20001'), '50001')
  const lines = Array.from({ length: WINDOW }, (_, index) => {
    return { ...save.lines[index % save.lines.length], id: state.nextId() }
  })
  save.lines.push(...lines)
  return `/stories/chat/${save.id}`
}

/** The parts of the benchmark. Each returns its lines: name, value, aim. */
const DAY = {
  first: async ({ day }) => {
    const { consent, black, size } = await day.visitFirst()
    return [
      ['first visit shows the consent page', ms(consent)],
      ['black between launch animation and sign-in', ms(black), 'none'],
      ['the first visit loads', kB(size)],
    ]
  },
  tap: async ({ tools }) => [['sign-in answers the first tap, without "4G"', both(await measureTap(tools)), '800 ms']],
  signIn: async ({ day }) => [['from "登录" to home with its picture', ms(await day.signIn())]],
  guide: async ({ day }) => [
    ['from "跳过" in the guide to home with its picture', ms(await day.skipGuide()), '500 ms'],
  ],
  start: async ({ day }) => [
    ['daily start with a session to renew, first picture', ms(await day.startDaily()), '1000 ms'],
  ],
  tabs: async ({ day }) => {
    const { firstTime, square, home, messages, profile, search, swipes } = await day.lookAround()
    return [
      ...Object.entries(firstTime).map(([tab, times]) => [`frames when "${tab}" opens, first time`, frames(times)]),
      ['frames when "广场" opens', frames(square), 'worst 50 ms'],
      ['frames back to "首页"', frames(home), 'worst 33 ms'],
      ['frames when "消息" opens', frames(messages)],
      ['frames when "我的" opens', frames(profile)],
      ['frames when the search opens', frames(search), 'worst 33 ms'],
      ['frames while cards are swiped', frames(swipes), '17 ms'],
    ]
  },
  chat: async ({ tools }) => {
    const { first, later } = await measureOpenings(tools)
    return [
      ['the first chat shows its messages', both(first), '250 ms'],
      ['a later one shows them', both(later), '250 ms'],
    ]
  },
  desktop: async ({ tools }) => {
    const { opening, carrying } = await measureDesktop(tools)
    return [
      ['the desktop of the phone inside opens', ms(opening), '250 ms'],
      ['frames while an icon is carried over a photo', frames(carrying), '17 ms'],
    ]
  },
  live: async ({ tools }) => [
    ['frames while a live room is at its busiest', frames(await measureLive(tools)), '17 ms'],
  ],
  microChat: async ({ tools }) => {
    const { first, later } = await measureOpenings(tools, true)
    return [
      ['the same in the messenger, first', both(first), '250 ms'],
      ['and later', both(later), '250 ms'],
    ]
  },
  // none of these measures time, so they can run at once
  growth: async ({ day }) => {
    const [[short, long], { first, later }, memory] = await Promise.all([
      day.growReply(),
      day.weighFonts(),
      day.visitPages(),
    ])
    return [
      ['work per second of a reply at 1,000 and 15,000', `${ms(short)}, ${ms(long)}`, 'no growth'],
      ['fonts of the home page, after eight cards', `${kB(first)}, ${kB(later)}`, '60 kB'],
      ['memory before and after 15 pages', growth(memory), 'no growth'],
    ]
  },
  screens: async ({ day, tools }) => {
    const names = { ...SCREENS, [playStory(tools.service)]: '玩了很久的故事' }
    const screens = await day.openScreens(Object.keys(names))
    return Object.entries(screens).map(([location, times]) => [`frames when ${names[location]} opens`, frames(times)])
  },
}

const DEEP = {
  cards: async ({ tools }) => {
    const { first, later, ...memory } = await measureCards(tools)
    return [
      ['frames over 30 cards of HTML', frames(first), '17 ms'],
      ['the same when they were seen before', frames(later), '17 ms'],
      ['memory before and after three such visits', growth(memory), 'no growth'],
    ]
  },
  reading: async ({ tools }) => {
    const { jump, resting, scrolling } = await measureReading(tools)
    return [
      ['text moves when older messages arrive', `${jump.toFixed(1)} px`, '0 px'],
      ['frames while a reply grows', frames(resting), '17 ms'],
      ['the same while somebody scrolls', frames(scrolling), '17 ms'],
    ]
  },
  messages: async ({ tools }) => {
    const { tab, exporting } = await measureMessages(tools)
    return [
      ['the tab of 1,000 conversations shows them', both(tab), '300 ms'],
      ['frames while 50,000 messages are exported', frames(exporting.frames), '17 ms'],
      ['memory grows meanwhile by', `${exporting.growth.toFixed(1)} MB`, 'a few MB'],
    ]
  },
  // replaces all goods of the shop
  shelf: async ({ tools }) => {
    const { first, middle, ...memory } = await measureShelf(tools)
    return [
      ["frames over the shelves of the phone's shop", frames(first), '17 ms'],
      ['the same amid 500 products', frames(middle), '17 ms'],
      ['memory before and after all of them', growth(memory), 'a few MB'],
    ]
  },
  // replaces all posts, so it must be the last part
  posts: async ({ tools }) => {
    const { first, middle, ...memory } = await measureFeed(tools)
    return [
      ['frames over the newest posts', frames(first), '17 ms'],
      ['the same amid 500 posts with pictures', frames(middle), '17 ms'],
      ['memory before and after all of them', growth(memory), 'a few MB'],
    ]
  },
}

// a Chinese character takes the room of two
const widthOf = (text) => [...text].reduce((width, sign) => width + (sign > '⺀' ? 2 : 1), 0)
const fill = (text, width) => text + ' '.repeat(Math.max(1, width - widthOf(text)))

const builds = [await serveBuild(ready ?? 'dist/app')]
if (before) builds.unshift(await serveBuild(before))
const started = Date.now()
console.info(`${fill('', 50)}${before ? fill('before', 40) : ''}${fill('now', 40)}aim`)
for (const [part, measure] of Object.entries(deep ? DEEP : DAY)) {
  if (only && !only.includes(part)) continue
  const columns = []
  // if one part fails, the others still run
  for (const build of builds) columns.push(await measure(build).catch((error) => [[part, `failed: ${error.message}`]]))
  columns.at(-1).forEach(([name, value, aim = ''], row) => {
    const values = before ? [columns[0][row]?.[1] ?? '–', value] : [value]
    console.info(fill(name, 50) + values.map((text) => fill(text.split('\n')[0], 40)).join('') + aim)
  })
}
console.info(`
With the processor slowed down ${slowdown} times; starts also with 100 ms to the service and 10 Mbit/s.
Frames: 95 % of them, and the longest. In brackets what the processor worked: a busy machine holds up the clock alone.
${Math.round((Date.now() - started) / 1000)} s`)
await Promise.all([browser.close(), plainBrowser.close()])
process.exit(0)
