import { stateHolder, type Watchable } from '@/core/holders'
import { readInt } from '@/core/json'
import { fetchLiveCard } from '@/features/making/agentCards'
import { createRepeatable } from '@/shared/outbox'
import { type BagOrder, fetchActiveBag, sendLuckyBag } from '../api'
import type { LuckyBag } from '../records/luckyBag'
import type { ChatLogHolder } from './chatLog'
import type { LivingPage } from './pageTimers'
import { fillPoolOnce } from './poolFilling'

const EMPTY = '主播提到了福袋，但福袋池是空的，福袋发不出来。点下方福袋按钮可以给福袋池充值'
const FORBIDDEN = '主播提到了福袋，但你没开「允许主播发福袋」，福袋不会发出来。可以在「编辑直播卡 - 福袋」里打开'

interface Room {
  readonly log: ChatLogHolder
  /** The setting as the room knows it. The room's card may be newer. */
  allowsBags(): boolean
  /** The newest bag, even if it was already drawn. */
  newestBag(): LuckyBag | undefined
}

/** The copper coins that the room's author has set aside for lucky bags. */
export function createBagPool(page: LivingPage, roomId: string, room: Room) {
  /** Undefined until it is known. */
  const coins = stateHolder<number | undefined>(undefined)
  let newest = 0
  const orders = createRepeatable<LuckyBag | undefined>()

  async function load() {
    const mine = ++newest
    const card = await fetchLiveCard(roomId)
    const pool = readInt(card.lucky_bag_pool_balance)
    if (mine === newest) coins.set(pool)
    return { pool, allowsBags: card.allow_ai_lucky_bag === true }
  }

  return {
    coins: coins as Watchable<number | undefined>,
    /** If this fails, the known number stays. */
    refresh: () => void load().catch(console.debug),
    /** If the known number is too low, asks the service again, because the author may have more by now. */
    async readCoins(wanted: number): Promise<number> {
      const known = coins.get()
      return known !== undefined && known >= wanted ? known : (await load()).pool
    },

    /** Tells the author, only once, why a bag that the streamer has mentioned doesn't come. */
    async explainMissing() {
      const { pool, allowsBags } = await load().catch(() => ({ pool: coins.get(), allowsBags: room.allowsBags() }))
      // an unknown number is no reason to ask the author for coins
      if (!page.alive || (allowsBags && pool !== 0)) return
      room.log.say('bag-miss-hint', `🧧 ${allowsBags ? EMPTY : FORBIDDEN}`)
    },

    /**
     * If the answer got lost, the bag is looked up among the active and the newest one. This also happens before the
     * same order is sent again.
     */
    async send(order: BagOrder): Promise<LuckyBag | undefined> {
      const [before, had] = [room.newestBag()?.id, coins.get()]
      const bag = await orders.run(
        JSON.stringify(order),
        () => sendLuckyBag(roomId, order),
        async () => {
          const bags = [await fetchActiveBag(roomId), room.newestBag()]
          return bags.find((bag) => bag && bag.id !== before && !bag.isFromStreamer && bag.coins === order.coins)
        },
      )
      // the room may have reported the bag already, and the number may be up to date
      if (had !== undefined && coins.get() === had) coins.set(had - order.coins)
      return bag
    },

    async fill(amount: number) {
      const filled = await fillPoolOnce(roomId, amount, async () => (await load()).pool)
      // a request that is still running may return an older number
      newest++
      coins.set(filled.pool)
      return filled
    },
  }
}

export type BagPool = ReturnType<typeof createBagPool>
