import { ApiException } from '@/core/api'
import { asyncHolder, stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { energyOverview } from '@/shared/energy'
import { followRecord } from '@/shared/followRecord'
import { keepWork } from '@/shared/keptWork'
import { microWallet } from '@/shared/microWallet'
import { isRefusal, outboxFor, setSurely } from '@/shared/outbox'
import { createPaidVoice, type VoiceQuote } from '@/shared/paidVoice'
import { tellFailure } from '@/ui/feedback'
import * as api from '../api'
import {
  type DateExperience,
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
  send(requestId: string): Promise<DateSession>
  /** What the date looks like when a lost answer had worked. */
  isDone(now: DateSession, before: DateSession): boolean
}

const newEvents = (now: DateSession, before: DateSession) =>
  now.events.filter(({ id }) => !before.events.some((event) => event.id === id))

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
    for (const { id, place, key, details, state } of dates.state.get()) {
      const last = value.events.findIndex((event) => event.id === details.last)
      if (state === 'sending' || state === 'refused' || !place.startsWith(`${sessionId} `) || last < 0) continue
      const news = value.events.slice(last + 1)
      const isLine = place === `${sessionId} line`
      if (!news.some(({ userContent }) => !isLine || userContent === key)) continue
      void dates.settle(id)
      if (isLine) clearLine(key)
    }
  }

  /** Nothing while another command runs, or when it isn't the time for it. */
  function readDate(isTime: (now: DateSession) => boolean = () => true): DateSession | undefined {
    const { value, busy } = date.state.get()
    return value && !busy && isTime(value) ? value : undefined
  }

  function tellProblem(error: unknown, fallback: string) {
    tellFailure(error, fallback, sayAtCentre)
    // what was shown may no longer be true: another price, or a date that has ended elsewhere
    if (isRefusal(error)) void reload()
  }

  /** Answers the date after it; nothing when it failed, and the user knows why. */
  async function take({ name, key, fallback, send, isDone }: Step): Promise<DateSession | undefined> {
    const place = `${sessionId} ${name}`
    const details = { last: date.state.get().value?.events.at(-1)?.id ?? '' }
    const deliver = () => setSurely(() => dates.send({ place, key, details }, ({ id }) => send(id)))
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
      if (booked && Date.now() < booked.getTime() - EARLIEST_MS)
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
      const now = readDate()
      const { value } = scene.state.get()
      if (!now || !value) return
      const item = await dialogs.openShop(now, value)
      if (!item || !page.alive) return
      const { walletBalance } = scene.state.get().value ?? value
      if (!(await dialogs.confirmPurchase(item, now, walletBalance)) || !page.alive) return
      const bought = await take({
        name: 'purchase',
        key: item.code,
        fallback: '场景物品购买失败',
        send: (id) => api.buyDateItem(sessionId, item.code, id),
        // nothing but a purchase can have brought it: one command runs at a time
        isDone: (after, before) => newEvents(after, before).length > 0,
      })
      void microWallet.refresh()
      if (bought && page.alive) await scene.refresh()
    },

    async openActions() {
      const { value } = date.state.get()
      const action = value && (await dialogs.askAction(value))
      if (!page.alive) return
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
