import { stateHolder, type Watchable } from '@/core/holders'
import type { LiveGift } from '../records/messages'
import { type LivingPage, pageTimers } from './pageTimers'

const MOST_ROWS = 2
/** If the same gift is sent again within this time, it is added to the same row. */
const COMBO_MS = 3500
const ROW_MS = 4200
const BIG_MS = 2600
/** The duration of the fade-out in CSS. */
const FADE_MS = 420

export interface GiftComboRow extends LiveGift {
  readonly id: number
  readonly lastAt: number
  /** How often something was added to the row. */
  readonly bumps: number
}

export interface BigGift extends LiveGift {
  readonly id: number
  readonly isLeaving: boolean
}

/** Senders without an id are identified by their name. */
const senderKey = ({ sender }: LiveGift) => sender.userId || `name:${sender.name}`

/** Shows gifts when they arrive: the latest ones in rows with a count, big ones over the whole stage. */
export function createGiftShow(page: LivingPage) {
  const rows = stateHolder<readonly GiftComboRow[]>([])
  const big = stateHolder<BigGift | undefined>(undefined)
  const { after } = pageTimers(page)
  let lastId = 0

  function addToRows(gift: LiveGift, now: number) {
    const isSame = (row: GiftComboRow) =>
      senderKey(row) === senderKey(gift) && row.giftCode === gift.giftCode && now - row.lastAt < COMBO_MS
    const known = rows.get().find(isSame)
    const row = known
      ? { ...known, count: known.count + gift.count, lastAt: now, bumps: known.bumps + 1 }
      : { ...gift, id: ++lastId, lastAt: now, bumps: 0 }
    rows.set((all) => [row, ...all.filter(({ id }) => id !== row.id)].slice(0, MOST_ROWS))
    after(row.id, ROW_MS, () => rows.set((all) => all.filter(({ id }) => id !== row.id)))
  }

  function fillStage(gift: LiveGift) {
    big.set({ ...gift, id: ++lastId, isLeaving: false })
    after('big', BIG_MS, () => {
      big.set((shown) => shown && { ...shown, isLeaving: true })
      after('big', FADE_MS, () => big.set(undefined))
    })
  }

  return {
    rows: rows as Watchable<readonly GiftComboRow[]>,
    big: big as Watchable<BigGift | undefined>,
    add(gift: LiveGift) {
      addToRows(gift, Date.now())
      if (gift.isBig) fillStage(gift)
    },
  }
}
