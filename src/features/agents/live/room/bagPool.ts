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
  /** As the room itself says; its card may know better. */
  allowsBags(): boolean
  /** Also when it was drawn already. */
  newestBag(): LuckyBag | undefined
}

/** The copper coins that the room's author has put aside for lucky bags. */
export function createBagPool(page: LivingPage, roomId: string, room: Room) {
  /** Nothing: it isn't known. */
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
    /** What is known stays when it fails. */
    refresh: () => void load().catch(console.debug),
    /** Nobody hears by an old figure that there is less than they want: it is asked for anew then. */
    async readCoins(wanted: number): Promise<number> {
      const known = coins.get()
      return known !== undefined && known >= wanted ? known : (await load()).pool
    },

    /** The streamer speaks of bags that can't come: the author is told why, once. */
    async explainMissing() {
      const { pool, allowsBags } = await load().catch(() => ({ pool: coins.get(), allowsBags: room.allowsBags() }))
      // not known, no reason to send the author for more
      if (!page.alive || (allowsBags && pool !== 0)) return
      room.log.say('bag-miss-hint', `🧧 ${allowsBags ? EMPTY : FORBIDDEN}`)
    },

    /**
     * A lost answer is found in the bag that is open now, or was since, also before the same one goes out once more.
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
      // the room may have told of the bag already, and the pool was read since
      if (had !== undefined && coins.get() === had) coins.set(had - order.coins)
      return bag
    },

    async fill(amount: number) {
      const filled = await fillPoolOnce(roomId, amount, async () => (await load()).pool)
      // a look that is still on its way may not know of it
      newest++
      coins.set(filled.pool)
      return filled
    },
  }
}

export type BagPool = ReturnType<typeof createBagPool>
