import { stateHolder, type Watchable } from '@/core/holders'
import { readInt } from '@/core/json'
import { fetchLiveCard } from '@/features/making/agentCards'
import { changeSurely } from '@/shared/outbox'
import { type BagOrder, type FilledPool, fetchActiveBag, fillBagPool, sendLuckyBag } from '../api'
import type { LuckyBag } from '../records/luckyBag'
import type { ChatLogHolder } from './chatLog'
import type { LivingPage } from './pageTimers'

const EMPTY = '主播提到了福袋，但福袋池是空的，福袋发不出来。点下方福袋按钮可以给福袋池充值'
const FORBIDDEN = '主播提到了福袋，但你没开「允许主播发福袋」，福袋不会发出来。可以在「编辑直播卡 - 福袋」里打开'

interface Room {
  readonly log: ChatLogHolder
  /** As the room itself says; its card may know better. */
  allowsBags(): boolean
  shownBagId(): string | undefined
}

/** The copper coins that the room's author has put aside for lucky bags. */
export function createBagPool(page: LivingPage, roomId: string, room: Room) {
  /** Nothing: it isn't known. */
  const coins = stateHolder<number | undefined>(undefined)
  let newest = 0

  async function load() {
    const mine = ++newest
    const card = await fetchLiveCard(roomId)
    const pool = readInt(card.lucky_bag_pool_balance)
    if (mine === newest) coins.set(pool)
    return { pool, allowsBags: card.allow_ai_lucky_bag === true }
  }
  const settle = (pool: number) => {
    newest++
    coins.set(pool)
  }

  return {
    coins: coins as Watchable<number | undefined>,
    /** What is known stays when it fails. */
    refresh: () => void load().catch(console.debug),
    /** Before anybody is told that there is too little. */
    readCoins: async (): Promise<number> => coins.get() ?? (await load()).pool,

    /** The streamer speaks of bags that can't come: the author is told why, once. */
    async explainMissing() {
      const { pool, allowsBags } = await load().catch(() => ({ pool: coins.get(), allowsBags: room.allowsBags() }))
      // not known, no reason to send the author for more
      if (!page.alive || (allowsBags && pool !== 0)) return
      room.log.say('bag-miss-hint', `🧧 ${allowsBags ? EMPTY : FORBIDDEN}`)
    },

    /** A lost answer is found in the bag that is open now. */
    async send(order: BagOrder): Promise<LuckyBag | undefined> {
      const before = room.shownBagId()
      const bag = await changeSurely(
        () => sendLuckyBag(roomId, order),
        async () => {
          const active = await fetchActiveBag(roomId)
          return active?.id !== before && !active?.isFromStreamer && active?.coins === order.coins && active
        },
      )
      const left = coins.get()
      if (left !== undefined) settle(left - order.coins)
      return bag
    },

    /** A lost answer is found in what the pool holds. */
    async fill(amount: number): Promise<FilledPool> {
      const before = await this.readCoins()
      const filled = await changeSurely(
        () => fillBagPool(roomId, amount),
        async () => {
          const { pool } = await load()
          if (pool === before) return false
          // a bag may have been drawn meanwhile: then nobody can tell
          if (pool !== before + amount) throw new Error('the pool has changed in another way')
          return { pool, remainingCoins: undefined }
        },
      )
      settle(filled.pool)
      return filled
    },
  }
}

export type BagPool = ReturnType<typeof createBagPool>
