import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { JsonObject } from '@/core/json'
import { parseUrgentNotice } from '@/features/notices/systemNotices'
import { parseEnergyOverview } from '@/shared/energy'
import { followLateChanges } from '@/shared/microChat/lateChanges'
import { createStartupNotices, type StartupNoticesTools } from './startupNotices'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'debug').mockImplementation(() => {})
})
afterEach(() => void vi.useRealTimers())

const STATUS = { bound: true, phone: '138', required: false, guest: false, maxAccountsPerPhone: 3 }
const ANNOUNCEMENT = { enabled: true, announcementKey: 'sea', title: '海港节', content: '来看烟火' }
const URGENT = { noticeId: '9', title: '停机维护' }
const messageOf = (noticeId: string) => ({ noticeId, agentName: `角色${noticeId}`, content: '在吗' })

/**
 * Starts the notices with fake tools. `due` is what the service has for the user, and dialogs stay open until the test
 * closes them.
 */
function start(due: { urgent?: unknown; announcement?: unknown; checkIn?: JsonObject; messages?: unknown[] } = {}) {
  /** Everything that was shown and sent, in order. */
  const seen: string[] = []
  const open: { name: string; close: (result?: unknown) => void }[] = []
  const show = (name: string) => {
    seen.push(name)
    return new Promise<never>((resolve) => {
      const dialog = {
        name,
        close(result?: unknown) {
          open.splice(open.indexOf(dialog), 1)
          resolve(result as never)
        },
      }
      open.push(dialog)
    })
  }
  const state = {
    page: { alive: true } as { alive: boolean } | undefined,
    isHeld: false,
    isBusy: false,
    dismissed: '',
    token: true,
    bannerStands: true,
    inFront: Promise.resolve(),
    /** By default, every call counts as a new visit. */
    findVisit: (): unknown => ({}),
  }
  const confirmed = new Set<string>()
  const tools: StartupNoticesTools = {
    requests: {
      fetchPendingUrgentNotice: async () => (confirmed.has(URGENT.noticeId) ? {} : due.urgent),
      confirmUrgentNotice: async (id) => {
        confirmed.add(id)
        return void seen.push(`confirm ${id}`)
      },
      fetchPendingProactiveNotices: async () => due.messages ?? [],
      confirmProactiveNotice: async (id) => void seen.push(`ack ${id}`),
      fetchAnnouncement: async () => due.announcement,
      fetchEnergyOverview: async () => parseEnergyOverview(due.checkIn ?? { has_get: true }),
    },
    findPage: () => state.page,
    findVisit: () => state.findVisit(),
    isHeld: () => state.isHeld,
    isBusy: () => state.isBusy,
    hasToken: async () => state.token,
    loadPhoneStatus: async () => STATUS,
    refreshCounts: () => {},
    readDismissedAnnouncement: async () => state.dismissed,
    rememberDismissedAnnouncement: async (key) => {
      state.dismissed = key
    },
    findUpdate: async () => undefined,
    showGuestPrompt: () => show('guest'),
    openForcedBinding: () => show('binding'),
    showUrgentNotice: () => show('urgent'),
    showAnnouncement: () => show('announcement'),
    showEnergy: () => {},
    showCheckIn: () => show('checkIn'),
    async showBanner(notices) {
      seen.push(`banner ${notices.length}`)
      await new Promise((done) => setTimeout(done, 4_300))
      return state.bannerStands
    },
    untilInFront: () => state.inFront,
  }
  const notices = createStartupNotices(tools)
  /** Closes the one open dialog. */
  const close = async (name: string, result?: unknown) => {
    expect(open.map((dialog) => dialog.name)).toEqual([name])
    open[0]?.close(result)
    await vi.advanceTimersByTimeAsync(0)
  }
  return { notices, tools, state, seen, open, show, close, wait: (ms: number) => vi.advanceTimersByTimeAsync(ms) }
}

test('notices that are due together are shown one by one, the most important first', async () => {
  const app = start({
    urgent: URGENT,
    announcement: ANNOUNCEMENT,
    checkIn: { has_get: false },
    messages: [messageOf('1'), messageOf('2')],
  })
  app.tools.loadPhoneStatus = async () => ({ ...STATUS, guest: true })
  app.state.page = undefined
  await app.notices.checkVersion()
  app.notices.runChecks()
  await app.wait(3_000)
  expect(app.seen).toEqual([])
  app.state.page = { alive: true }
  app.notices.showNext()
  await app.close('guest')
  await app.close('urgent', true)
  await app.close('announcement')
  await app.wait(4_299)
  expect(app.open).toEqual([])
  await app.wait(4_301)
  await app.close('checkIn')
  expect(app.seen).toEqual([
    'guest',
    'urgent',
    'confirm 9',
    'announcement',
    'banner 1',
    'ack 1',
    'banner 1',
    'ack 2',
    'checkIn',
  ])
})

test('an open chat is reloaded once for a new message of its agent', async () => {
  const app = start({ messages: [{ ...messageOf('1'), modelId: 7 }] })
  const refresh = vi.fn()
  followLateChanges({ onClose: () => () => {} }, '7', refresh)
  app.notices.runChecks()
  await app.wait(0)
  app.notices.runChecks()
  await app.wait(0)
  expect(refresh).toHaveBeenCalledOnce()
})

test('an urgent notice that arrives by socket and by request is shown and confirmed once', async () => {
  const app = start({ urgent: { notice_id: 9, title: '停机维护' } })
  app.notices.queueUrgentNotice(parseUrgentNotice(URGENT))
  app.notices.runChecks()
  await app.wait(0)
  await app.close('urgent', true)
  app.notices.runChecks()
  await app.wait(1_000)
  expect(app.seen).toEqual(['urgent', 'confirm 9'])
})

test('an urgent notice is shown again if its page was closed before the user has confirmed it', async () => {
  const app = start({ urgent: URGENT, announcement: ANNOUNCEMENT })
  const page = { alive: true }
  app.state.page = page
  app.notices.runChecks()
  await app.wait(0)
  page.alive = false
  app.state.page = { alive: true }
  await app.close('urgent', undefined)
  await app.close('urgent', true)
  await app.wait(550)
  await app.close('announcement', undefined)
  expect(app.seen).toEqual(['urgent', 'urgent', 'confirm 9', 'announcement'])
})

test('a notice that arrives while the phone binding prompt is open is shown after it', async () => {
  const app = start()
  app.state.isHeld = true
  app.notices.queueUrgentNotice(parseUrgentNotice(URGENT))
  await app.wait(1_000)
  expect(app.open).toEqual([])
  app.state.isHeld = false
  app.notices.showNext()
  await app.close('urgent', true)
})

test('the notices of one account are not shown to the next one', async () => {
  const app = start({ urgent: URGENT, announcement: ANNOUNCEMENT, messages: [messageOf('1')] })
  app.notices.runChecks()
  await app.wait(0)
  const [old] = app.open
  app.notices.reset()
  app.state.token = false
  old?.close(undefined)
  app.notices.runChecks()
  await app.wait(10_000)
  expect(app.seen).toEqual(['urgent'])
  app.state.token = true
  app.notices.runChecks()
  await app.wait(0)
  await app.close('urgent', true)
})

test.each([
  ['fails', () => Promise.reject(new Error('down')), 0],
  ['hangs', () => new Promise<never>(() => {}), 12_000],
])('a version check that %s delays the check-in by 12 seconds at most', async (_, findUpdate, wait) => {
  const app = start({ checkIn: { has_get: false } })
  app.tools.findUpdate = findUpdate
  app.notices.runChecks()
  await app.wait(0)
  expect(app.open).toEqual([])
  void app.notices.checkVersion()
  await app.wait(Math.max(wait - 1, 0))
  expect(app.open).toHaveLength(wait ? 0 : 1)
  await app.wait(1)
  await app.close('checkIn')
})

test('the check-in is offered once a day, also if the app stays open', async () => {
  const app = start({ checkIn: { has_get: false } })
  void app.notices.checkVersion()
  const comeBack = async () => {
    app.notices.runChecks()
    await app.wait(0)
  }
  await comeBack()
  await app.wait(24 * 3_600_000)
  await comeBack()
  await app.close('checkIn')
  await comeBack()
  await app.close('checkIn')
  await comeBack()
  expect(app.open).toEqual([])
})

test('an update is offered before the announcement and the check-in', async () => {
  const app = start({ checkIn: { has_get: false }, announcement: ANNOUNCEMENT })
  const offered: { finish?: () => void } = {}
  app.tools.findUpdate = async () => ({
    mustAnswer: true,
    show: () => new Promise<void>((resolve) => Object.assign(offered, { finish: resolve })),
  })
  app.notices.runChecks()
  void app.notices.checkVersion()
  await app.wait(60_000)
  expect(app.open).toEqual([])
  offered.finish?.()
  await app.wait(0)
  await app.close('announcement')
  await app.close('checkIn')
})

test("an announcement is shown at each start until the user doesn't want to see it again", async () => {
  let dismissed = ''
  const startAgain = async () => {
    const app = start({ announcement: ANNOUNCEMENT })
    app.state.dismissed = dismissed
    app.notices.runChecks()
    await app.wait(550)
    return app
  }
  for (const isDone of [false, true]) {
    const app = await startAgain()
    await app.close('announcement', isDone)
    dismissed = app.state.dismissed
  }
  expect((await startAgain()).seen).toEqual([])
})

test('three messages that come together share one banner, and each is confirmed', async () => {
  const app = start({ messages: ['1', '2', '3'].map(messageOf) })
  app.notices.runChecks()
  await app.wait(60_000)
  expect(app.seen).toEqual(['banner 3', 'ack 1', 'ack 2', 'ack 3'])
})

test('a message is only confirmed after its banner was visible long enough in the foreground', async () => {
  const app = start({ messages: [messageOf('1')] })
  let comeBack = () => {}
  app.state.inFront = new Promise((resolve) => {
    comeBack = resolve
  })
  app.notices.runChecks()
  await app.wait(60_000)
  expect(app.seen).toEqual([])
  comeBack()
  app.state.bannerStands = false
  await app.wait(4_300)
  app.state.bannerStands = true
  await app.wait(60_000)
  expect(app.seen).toEqual(['banner 1', 'banner 1', 'ack 1'])
})

test('a page that the user opens from a banner waits for urgent notices, but not for announcements', async () => {
  const app = start({ urgent: URGENT, announcement: ANNOUNCEMENT })
  app.notices.runChecks()
  await app.wait(1_000)
  const open = (name: string) => app.notices.openAfterAnswers(() => void app.seen.push(name))
  open('first')
  open('second')
  expect(app.seen).toEqual(['urgent'])
  await app.close('urgent', true)
  await app.close('announcement', true)
  // nothing opens while there is no suitable page, for example during the introduction
  app.state.page = undefined
  open('third')
  await app.wait(60_000)
  expect(app.seen).toEqual(['urgent', 'confirm 9', 'second', 'announcement'])
  app.state.page = { alive: true }
  app.notices.showNext()
  expect(app.seen.at(-1)).toBe('third')
})

test('a notice that must be answered does not wait for a dialog below another page', async () => {
  const app = start({ announcement: ANNOUNCEMENT })
  app.notices.runChecks()
  await app.wait(550)
  app.notices.openAfterAnswers(() => {
    app.state.page = { alive: true }
  })
  app.notices.queueUrgentNotice(parseUrgentNotice(URGENT))
  expect(app.seen).toEqual(['announcement', 'urgent'])
})

test('optional dialogs open on the home page only, one per visit, except for the check-in', async () => {
  const app = start({ urgent: URGENT, announcement: ANNOUNCEMENT, checkIn: { has_get: false } })
  app.tools.findUpdate = async () => ({ mustAnswer: false, show: () => app.show('update') })
  app.state.findVisit = () => undefined
  app.notices.runChecks()
  void app.notices.checkVersion()
  await app.wait(60_000)
  await app.close('urgent', true)
  await app.wait(60_000)
  expect(app.open).toEqual([])
  app.state.findVisit = () => 1
  app.notices.showNext()
  await app.close('update')
  await app.wait(60_000)
  // the check-in may open during the same visit as another dialog
  await app.close('checkIn')
  await app.wait(60_000)
  expect(app.open).toEqual([])
  app.state.findVisit = () => 2
  app.notices.showNext()
  await app.close('announcement')
})

test('a notice that must be answered waits until the user has closed an open dialog', async () => {
  const app = start()
  app.state.isBusy = true
  app.notices.queueUrgentNotice(parseUrgentNotice(URGENT))
  await app.wait(1_000)
  expect(app.open).toEqual([])
  app.state.isBusy = false
  app.notices.showNext()
  await app.close('urgent', true)
})
