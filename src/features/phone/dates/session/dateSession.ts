import { ApiException } from '@/core/api'
import { asyncHolder, stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { serviceTime } from '@/core/signing'
import { energyOverview } from '@/shared/energy'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { followRecord } from '@/shared/followRecord'
import { keepWork } from '@/shared/keptWork'
import { microWallet } from '@/shared/microWallet'
import { awaitLanding, failUnclear, isRefusal, type OutboxEntry, outboxFor, setSurely } from '@/shared/outbox'
import { createPaidVoice, type VoiceQuote } from '@/shared/paidVoice'
import { tellFailure } from '@/ui/feedback'
import * as api from '../api'
import {
  type DateExperience,
  type DatePurchase,
  type DateSession,
  type DateShopItem,
  hasPendingEvent,
  hasUsedTurns,
  isDateMoving,
  isTerminalDate,
} from '../records/session'
import { sayAtCentre } from '../say'

const LOOK_EVERY = 1300
/** So early may a booked date begin. */
const EARLIEST_MS = 10 * 60_000

const dates = outboxFor('date', { endsWithRefusal: true, forgetsOvertaken: true })

/** Whoever leaves while a line is on its way and comes back must not find it as unsaid. */
let saying: Promise<unknown> = Promise.resolve()

export interface DateDialogs {
  confirmStart(date: DateSession): Promise<boolean>
  confirmFinish(): Promise<boolean>
  askAction(date: DateSession): Promise<'finish' | 'abandon' | undefined>
  openShop(date: DateSession, scene: DateExperience): Promise<DateShopItem | undefined>
  confirmPurchase(item: DateShopItem, date: DateSession, balance: number): Promise<boolean>
  confirmVoice(quote: VoiceQuote): Promise<boolean>
}

interface Step {
  name: 'start' | 'line' | 'purchase' | 'finish'
  /** With the same key it is the same thing once more. */
  key: string
  fallback: string
  /** What an earlier try has brought after all: then nothing is sent. */
  find?(): Promise<DateSession | undefined>
  send(requestId: string): Promise<DateSession>
  /** What the date looks like when a lost answer had worked. */
  isDone(now: DateSession, before: DateSession): boolean
}

const newEvents = (now: DateSession, before: DateSession) =>
  now.events.filter(({ id }) => !before.events.some((event) => event.id === id))

/** What has happened since it was sent; nothing when that can't be told. */
function eventsSince({ details }: OutboxEntry, { events }: DateSession) {
  const last = events.findIndex(({ id }) => id === details.last)
  return last < 0 ? [] : events.slice(last + 1)
}

/** One date from its invitation to its end. The service runs it and speaks for the agent. */
export function createDateSession(
  page: Pick<Page, 'alive' | 'onClose' | 'close'>,
  sessionId: string,
  dialogs: DateDialogs,
) {
  const date = followRecord<DateSession>(page, {
    async load() {
      if (!sessionId) throw new ApiException('行程编号无效')
      return api.loadDateSession(sessionId)
    },
    nextLook: (now) => (isDateMoving(now) ? LOOK_EVERY : undefined),
  })
  const scene = asyncHolder(() => api.loadDateExperience(sessionId))
  const voice = createPaidVoice(page, {
    roadOf: (eventId) => ({ path: `${api.sessionPath(sessionId)}/events/${encodeURIComponent(eventId)}/voice` }),
    confirm: dialogs.confirmVoice,
    tell: sayAtCentre,
  })
  const input = stateHolder('')
  const kept = keepWork(page, {
    name: () => `date ${sessionId}`,
    state: input,
    write: () => input.get() || undefined,
  })

  const [linePlace, purchasePlace] = [`${sessionId} line`, `${sessionId} purchase`]
  /** What was bought unheard stays in doubt meanwhile, whatever the date shows: the next tap is to be a repeat. */
  let isShopping = false

  async function restore() {
    await saying
    const typed = await kept.start()
    if (!page.alive) return
    if (typed) input.set((now) => [typed, now].filter(Boolean).join('\n'))
    await dates.ready()
    settleArrived()
    page.onClose(date.state.watch(settleArrived))
  }

  /** What was sent without an answer, maybe at an earlier visit, and stands in the date: it isn't to be said again. */
  function settleArrived() {
    const { value, busy } = date.state.get()
    if (!value || busy) return
    for (const entry of dates.state.get()) {
      const { id, place, key, state } = entry
      if (state === 'sending' || state === 'refused' || !place.startsWith(`${sessionId} `)) continue
      if (isShopping && place === purchasePlace) continue
      const isLine = place === linePlace
      if (!eventsSince(entry, value).some(({ userContent }) => !isLine || userContent === key)) continue
      void dates.settle(id)
      if (isLine) clearLine(key)
    }
  }

  /** Nothing while another command runs, or when it isn't the time for it. */
  function readDate(isTime: (now: DateSession) => boolean = () => true): DateSession | undefined {
    const { value, busy } = date.state.get()
    return value && !busy && isTime(value) ? value : undefined
  }

  /** For what is chosen while a command may still run: no tap stays without a word. */
  function isBusy(): boolean {
    const { busy } = date.state.get()
    if (busy) sayAtCentre('上一步还没有完成，请稍候')
    return busy !== undefined
  }

  function tellProblem(error: unknown, fallback: string) {
    if (!tellEnergyShortage(error, page)) tellFailure(error, fallback, sayAtCentre)
    // what is shown of the place may no longer be true either, such as a price
    if (isRefusal(error)) void scene.refresh()
  }

  /** Answers the date after it; nothing when it failed, and the user knows why. */
  async function take({ name, key, fallback, find, send, isDone }: Step): Promise<DateSession | undefined> {
    const place = `${sessionId} ${name}`
    async function deliver() {
      const found = await find?.()
      if (found) return found
      const details = { last: date.state.get().value?.events.at(-1)?.id ?? '' }
      return setSurely(() => dates.send({ place, key, details }, ({ id }) => send(id)))
    }
    try {
      const after = await date.command(name, deliver, (now, before) => before !== undefined && isDone(now, before))
      // the answer got lost, but the date shows it: the same once more is a new thing
      for (const entry of dates.state.get()) if (after && entry.place === place) await dates.settle(entry.id)
      return after
    } catch (error) {
      tellProblem(error, fallback)
      return undefined
    }
  }

  // what a scene costs is paid when it is there
  let wasCharged: boolean | undefined
  date.state.watch(({ value }) => {
    if (value?.isCharged && wasCharged === false) void energyOverview.refresh()
    wasCharged = value?.isCharged
  })

  // without it there is no shop, and nobody would ask for it again
  date.state.watch(({ value, loading, error }) => {
    const around = scene.state.get()
    if (value && !loading && !error && !around.value && !around.loading && around.error) void scene.refresh()
  })

  const isSpeakable = (now: DateSession) => now.status === 'ACTIVE' && !hasPendingEvent(now)
  const reload = async () => void (await Promise.all([date.refresh(), sessionId && scene.refresh()]))

  async function finish() {
    if (!readDate((now) => !hasPendingEvent(now)) || !(await dialogs.confirmFinish()) || !page.alive) return
    await take({
      name: 'finish',
      key: '',
      fallback: '暂时无法结束行程',
      send: (id) => api.finishDateSession(sessionId, id),
      isDone: (now, before) => isTerminalDate(now) || newEvents(now, before).length > 0,
    })
  }

  /** Nobody hears by an old balance that they have too few coins. */
  async function readBalance(price: number): Promise<number> {
    const known = scene.state.get().value?.walletBalance ?? 0
    if (known >= price) return known
    const now = await api.loadDateExperience(sessionId).catch(() => undefined)
    if (now) scene.set(now)
    return now?.walletBalance ?? known
  }

  /** What a purchase has brought after all whose answer never came. Fails while nobody can tell. */
  async function findUnheardPurchase(code: string): Promise<DatePurchase | undefined> {
    await dates.ready()
    const entry = dates.state.get().find(({ place, state }) => place === purchasePlace && state !== 'refused')
    if (!entry) return undefined
    // the same once more is a repeat
    if (entry.key !== code) await awaitLanding([entry])
    const loads = [api.loadDateSession(sessionId), api.loadDateExperience(sessionId)] as const
    const [now, around] = await Promise.all(loads).catch(failUnclear)
    date.set(now)
    scene.set(around)
    const news = eventsSince(entry, now).map(({ id }) => id)
    const bought = around.purchases.find(({ itemCode, eventId }) => itemCode === entry.key && news.includes(eventId))
    if (bought) await dates.settle(entry.id)
    return bought
  }

  async function buy({ code }: DateShopItem) {
    let earlier: DatePurchase | undefined
    let isSent = false
    const bought = await take({
      name: 'purchase',
      key: code,
      fallback: '场景物品购买失败',
      async find() {
        earlier = await findUnheardPurchase(code)
        return earlier && date.state.get().value
      },
      send(id) {
        isSent = true
        return api.buyDateItem(sessionId, code, id)
      },
      // nothing but a purchase can have brought it: one command runs at a time
      isDone: (after, before) => isSent && newEvents(after, before).length > 0,
    })
    void microWallet.refresh()
    if (earlier) sayAtCentre(`上次的「${earlier.itemName}」已经买下，这次没有再付款`)
    else if (bought && page.alive) await scene.refresh()
  }

  async function abandon() {
    if (!readDate()) return
    try {
      const send = () => setSurely(() => api.abandonDateSession(sessionId))
      if (await date.command('abandon', send, isTerminalDate)) page.close()
    } catch (error) {
      tellProblem(error, '取消行程失败')
    }
  }

  void reload()
  void restore()
  return {
    state: date.state,
    scene: scene.state,
    voice,
    input,
    reload,
    finish,

    async start() {
      const now = readDate()
      const booked = scene.state.get().value?.scheduledTime
      if (!now) return
      if (booked && serviceTime() < booked.getTime() - EARLIEST_MS)
        return sayAtCentre('还没到约定时间，提前10分钟可以出发')
      if (!(await dialogs.confirmStart(now)) || !page.alive) return
      await take({
        name: 'start',
        key: String(now.energyCost),
        fallback: '出发失败，请稍后重试',
        send: (id) => api.startDateSession(sessionId, now.energyCost, id),
        isDone: ({ status }) => status !== 'ACCEPTED',
      })
    },

    /** What is typed, or a suggested answer, which leaves what is typed alone. */
    async say(choice?: string) {
      const text = (choice ?? input.get()).trim()
      const now = readDate(isSpeakable)
      if (!now || !text) return
      if (hasUsedTurns(now)) return sayAtCentre('互动轮次已用完，请结束行程生成回忆')
      const said = take({
        name: 'line',
        key: text,
        fallback: '这一句话没有送达',
        send: async (id) => {
          const answer = await api.sendDateMessage(sessionId, text, id)
          // here, as the page may have closed
          if (choice === undefined) clearLine(text)
          return answer
        },
        isDone: (after, before) => newEvents(after, before).some(({ userContent }) => userContent === text),
      })
      saying = said
      if ((await said) && choice === undefined) clearLine(text)
    },

    async shop() {
      if (isBusy()) return
      const now = readDate()
      const { value } = scene.state.get()
      if (!now || !value) return
      isShopping = true
      try {
        const item = await dialogs.openShop(now, value)
        if (!item || !page.alive) return
        const balance = await readBalance(item.price)
        if (page.alive && (await dialogs.confirmPurchase(item, now, balance)) && page.alive) await buy(item)
      } finally {
        isShopping = false
        if (page.alive) settleArrived()
      }
    },

    async openActions() {
      const { value } = date.state.get()
      const action = value && (await dialogs.askAction(value))
      if (!page.alive || !action || isBusy()) return
      if (action === 'finish') await finish()
      if (action === 'abandon') await abandon()
    },
  }

  function clearLine(text: string) {
    if (input.get().trim() === text) input.set('')
    if (page.alive) kept.update()
    else void kept.forget()
  }
}

export type OpenDate = ReturnType<typeof createDateSession>
