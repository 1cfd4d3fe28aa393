import { ApiException, UnclearAnswerError } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { readInt } from '@/core/json'
import { fetchLiveCard } from '@/features/making/agentCards'
import {
  awaitLanding,
  changeSurely,
  createRepeatable,
  isLost,
  isRefusal,
  type OutboxEntry,
  outboxFor,
} from '@/shared/outbox'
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

/** By room; whoever leaves it and comes back may not know either. Another amount takes the place of the last one. */
const fillings = outboxFor('bag pool', { endsWithRefusal: true, forgetsOvertaken: true, isMeantOnce: true })
/** The service may still be at work on what the app has given up. */
const LATE_MS = 2500

const tellPool = (pool: number) =>
  new UnclearAnswerError(`刚才的充值没有收到结果，福袋池现在有 ${pool} 铜币，还要充就再点一次`)

/** The pool doesn't show it yet, but it may still get there. */
function failUnheard(error: unknown): never {
  if (isRefusal(error)) throw error
  const cause = error instanceof ApiException ? error.cause : error
  throw new UnclearAnswerError('没有收到结果，再充一次同样的金额不会重复扣费', undefined, undefined, cause)
}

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

  async function findUnheard(): Promise<(Filling & OutboxEntry) | undefined> {
    await fillings.ready()
    const entry = fillings.state.get().find((one) => isLost(one) && one.place === roomId)
    if (!entry) return undefined
    const { details } = entry
    return { ...entry, amount: readInt(details.amount), before: readInt(details.before) }
  }

  /** What came of a payment that nobody has answered; nothing when there is none, or when it hasn't arrived. */
  async function findEarlier(amount: number, pool: number): Promise<FilledPool | undefined> {
    const earlier = await findUnheard()
    if (!earlier) return undefined
    let now = pool
    // the same goes out as a repeat, but another amount would be paid beside one that is late
    if (earlier.amount !== amount && now === earlier.before) {
      await awaitLanding([earlier])
      now = (await load()).pool
    }
    if (now === earlier.before) return undefined
    // from here on the user knows how things stand, and the next tap is a new payment
    await fillings.settle(earlier.id)
    if (earlier.amount !== amount) throw tellPool(now)
    return findFilled(earlier, now)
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

    /** Taken once, however often the same amount goes out without an answer. What the pool holds may tell, too. */
    async fill(amount: number): Promise<FilledPool & { readonly isEarlier?: boolean }> {
      // what was read earlier would prove nothing: the streamer's own bags come out of it, too
      const { pool: before } = await load()
      const earlier = await findEarlier(amount, before)
      if (earlier) return { ...earlier, isEarlier: true }
      const filling = { amount, before }
      let requestId = ''
      const send = () =>
        fillings.send({ place: roomId, key: String(amount), details: filling }, ({ id }) => {
          requestId = id
          return fillBagPool(roomId, amount, id)
        })
      const filled = await changeSurely(send, async () => {
        const found = await findLate(filling)
        if (found) await fillings.settle(requestId)
        return found
      }).catch(failUnheard)
      settle(filled.pool)
      // another tab had found out about this one, and cleared it up
      return filled.pool === before ? { ...filled, isEarlier: true } : filled
    },
  }
}

export type BagPool = ReturnType<typeof createBagPool>
