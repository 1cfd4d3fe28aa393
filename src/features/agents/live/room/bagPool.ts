import { UnclearAnswerError } from '@/core/api'
import { holderFamily, stateHolder, type Watchable } from '@/core/holders'
import { readInt } from '@/core/json'
import { perUser } from '@/core/perUser'
import { fetchLiveCard } from '@/features/making/agentCards'
import { changeSurely, createRepeatable, isRefusal } from '@/shared/outbox'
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
  /** Also when it was drawn already. */
  newestBag(): LuckyBag | undefined
}

/** A payment whose answer got lost, and what the pool held before it. */
interface Filling {
  readonly amount: number
  readonly before: number
}

/** By room; whoever leaves it and comes back may not know either. */
const unheard = perUser(() => holderFamily((_roomId: string) => ({ filling: undefined as Filling | undefined })))
/** The service may still be at work on what the app has given up. */
const LATE_MS = 2500

const tellPool = (pool: number) =>
  new UnclearAnswerError(`刚才的充值没有收到结果，福袋池现在有 ${pool} 铜币，还要充就再点一次`)

/** What became of it; nothing when it hasn't arrived. Fails when bags have changed the pool, too: nobody can tell then. */
function findFilled({ amount, before }: Filling, pool: number): FilledPool | undefined {
  if (pool === before) return undefined
  if (pool === before + amount) return { pool, remainingCoins: undefined }
  throw tellPool(pool)
}

/** The copper coins that the room's author has put aside for lucky bags. */
export function createBagPool(page: LivingPage, roomId: string, room: Room) {
  /** Nothing: it isn't known. */
  const coins = stateHolder<number | undefined>(undefined)
  let newest = 0
  const orders = createRepeatable<LuckyBag | undefined>()
  const last = unheard.of(roomId)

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

  async function findLate(filling: Filling): Promise<FilledPool | undefined> {
    const found = findFilled(filling, (await load()).pool)
    if (found) return found
    await new Promise((done) => setTimeout(done, LATE_MS))
    return findFilled(filling, (await load()).pool)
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

    /** A lost answer is found in what the pool holds, at the latest before the next payment. */
    async fill(amount: number): Promise<FilledPool & { readonly isEarlier?: boolean }> {
      // what was read earlier would prove nothing: the streamer's own bags come out of it, too
      const { pool: before } = await load()
      const doubtful = last.filling
      last.filling = undefined
      const found = doubtful && findFilled(doubtful, before)
      if (found && doubtful.amount === amount) return { ...found, isEarlier: true }
      // another amount may be meant in place of the one that came
      if (found) throw tellPool(before)
      const filling = { amount, before }
      last.filling = filling
      try {
        const filled = await changeSurely(
          () => fillBagPool(roomId, amount),
          () => findLate(filling),
        )
        last.filling = undefined
        settle(filled.pool)
        return filled
      } catch (error) {
        if (isRefusal(error)) last.filling = undefined
        throw error
      }
    },
  }
}

export type BagPool = ReturnType<typeof createBagPool>
