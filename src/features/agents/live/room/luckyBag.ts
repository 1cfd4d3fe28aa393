import { isAppResumed } from '@/core/appLife'
import { holderFamily, stateHolder, type Watchable } from '@/core/holders'
import { perUser } from '@/core/perUser'
import type { Page } from '@/core/router'
import { setSurely } from '@/shared/outbox'
import { fetchActiveBag, joinLuckyBag } from '../api'
import { type BagDraw, bagDrawText, bagOpenText, type LuckyBag } from '../records/luckyBag'
import type { ChatLogHolder } from './chatLog'
import { pageTimers } from './pageTimers'

/** The report of a draw can get lost. The service is asked this long after the draw, and then again and again. */
const [MISSED_AFTER_MS, ASK_AGAIN_MS] = [8000, 6000]
const [RESULT_MS, WIN_MS, STEP_MS] = [3200, 5500, 500]
/** The duration of the result's fade-out in CSS. */
const FADE_MS = 520
/** How long to wait for a bag that the streamer has mentioned. */
const MENTION_MS = 2500

export interface ShownBag extends LuckyBag {
  readonly drawAt: number
  readonly isJoined: boolean
}

export interface LuckyBagResult {
  readonly id: number
  /** The copper coins that the user has won, or 0. */
  readonly won: number
  readonly isRefunded: boolean
  readonly winnerCount: number
  readonly share: number
  readonly hasJoined: boolean
  readonly isLeaving: boolean
}

interface Room {
  readonly log: ChatLogHolder
  isMe(userId: string): boolean
  /** Called after a bag was opened or drawn, because this changes the author's coins. */
  onChange(): void
  /** Called if the streamer has mentioned a bag, but none came. */
  onMissing(): void
}

/** The bags that the user has joined in each room. The service doesn't say this when the user comes back. */
const joinedBags = perUser(() => holderFamily((_roomId: string) => new Set<string>()))

/** The room's lucky bag, from its opening to its draw. */
export function createLuckyBag(page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>, roomId: string, room: Room) {
  const shown = stateHolder<ShownBag | undefined>(undefined)
  const result = stateHolder<LuckyBagResult | undefined>(undefined)
  const { after, stop } = pageTimers(page)
  const joined = joinedBags.of(roomId)
  let newest: LuckyBag | undefined
  let lastId = 0
  let askedAt = 0

  function show(bag: LuckyBag, isNews = true) {
    const before = shown.get()
    askedAt = 0
    newest = bag
    shown.set({ ...bag, drawAt: Date.now() + bag.secondsLeft * 1000, isJoined: joined.has(bag.id) })
    if (isNews) room.log.say(`bag-open-${bag.id}`, bagOpenText(bag))
    if (before?.id !== bag.id) room.onChange()
  }

  const change = (bagId: string, fields: Partial<ShownBag>) =>
    shown.set((bag) => (bag?.id === bagId ? { ...bag, ...fields } : bag))

  function hideResult() {
    if (!result.get() || result.get()?.isLeaving) return
    result.set((now) => now && { ...now, isLeaving: true })
    after('result', FADE_MS, () => result.set(undefined))
  }

  /** Shows a win until the user has seen it for long enough. */
  function letWinStand(left: number) {
    after('result', STEP_MS, () => {
      const rest = page.isCurrent() && isAppResumed() ? left - STEP_MS : left
      if (rest > 0) letWinStand(rest)
      else hideResult()
    })
  }

  function applyDraw(draw: BagDraw) {
    const { bagId, winners, isRefunded, share } = draw
    const bag = shown.get()
    const isShown = bag?.id === bagId
    const won = winners.find(({ userId }) => room.isMe(userId))?.coins ?? 0
    // false if the draw was reported before; it can also concern a bag that the next one has replaced
    if (room.log.say(`bag-drawn-${bagId}`, bagDrawText(draw))) {
      const hasJoined = joined.has(bagId) || won > 0
      lastId++
      result.set({ id: lastId, won, isRefunded, winnerCount: winners.length, share, hasJoined, isLeaving: false })
      if (won > 0) letWinStand(WIN_MS)
      else after('result', RESULT_MS, hideResult)
    }
    if (isShown) shown.set(undefined)
    room.onChange()
  }

  /** Asks the service for the active bag. A failure changes nothing. */
  async function check(isNews = false, isMentioned = false) {
    try {
      const bag = await fetchActiveBag(roomId)
      if (!page.alive) return
      if (bag && bag.id !== shown.get()?.id) show(bag, isNews)
      else if (!bag && isMentioned) room.onMissing()
    } catch (error) {
      console.debug(error)
    }
  }

  return {
    shown: shown as Watchable<ShownBag | undefined>,
    result: result as Watchable<LuckyBagResult | undefined>,
    /** The bag that was last shown, also after its draw. */
    newest: () => newest,
    show,
    applyDraw,
    hideResult,
    noteJoins: (bagId: string, joinedCount: number) => change(bagId, { joinedCount }),

    /** Call this when the app or the network is back. */
    async checkIfNone() {
      if (!shown.get()) await check()
    },

    listenFor(words: string) {
      if (shown.get() || !words.includes('福袋')) return
      after('mention', MENTION_MS, () => {
        if (!shown.get()) void check(true, true)
      })
    },

    /** Called every second. Removes a bag if the report of its draw got lost. */
    async checkMissedDraw() {
      const bag = shown.get()
      const now = Date.now()
      if (!bag || now - bag.drawAt < MISSED_AFTER_MS || now - askedAt < ASK_AGAIN_MS) return
      askedAt = now
      const active = await fetchActiveBag(roomId)
      if (!page.alive || shown.get()?.id !== bag.id || active?.id === bag.id) return
      stop('mention')
      if (active) return show(active, false)
      shown.set(undefined)
      room.onChange()
    },

    /** Throws errors that can be shown. The room remembers that the user has joined, even if the sheet is closed. */
    async join(bagId: string, command: string | undefined) {
      const joinedCount = await setSurely(() => joinLuckyBag(roomId, bagId, command))
      joined.add(bagId)
      change(bagId, { isJoined: true, joinedCount })
    },
  }
}

export type LuckyBagHolder = ReturnType<typeof createLuckyBag>
