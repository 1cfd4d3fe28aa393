import { ApiException, UnclearAnswerError } from '@/core/api'
import { readInt } from '@/core/json'
import { awaitLanding, changeSurely, isLost, isRefusal, outboxFor } from '@/shared/outbox'
import { type FilledPool, fillBagPool } from '../api'

/** A payment into the pool whose answer got lost, and what the pool held before it. */
export interface LostFilling {
  readonly amount: number
  readonly before: number
}

export type FillingDeed =
  /** The lost payment hasn't arrived. The same amount is sent as a repeat, another amount replaces it. */
  | 'pay'
  /** The lost payment may still arrive, and another amount would be paid in addition. */
  | 'wait'
  /** The lost payment has arrived with the wanted amount, so nothing is paid. */
  | 'done'
  /** The pool has changed, perhaps also because of bags. The user is told what it contains and decides again. */
  | 'ask'

/** Decides what to do about a lost payment when the user wants to pay `wanted` coins into the pool. */
export function judgeFilling(
  wanted: number,
  { amount, before }: LostFilling,
  pool: number,
  mayStillLand: boolean,
): FillingDeed {
  const isSame = amount === wanted
  if (pool === before) return isSame || !mayStillLand ? 'pay' : 'wait'
  return isSame && pool === before + amount ? 'done' : 'ask'
}

/** The place of an entry is the room. The outcome can still be unknown when the user comes back. */
const fillings = outboxFor('bag pool', { endsWithRefusal: true, forgetsOvertaken: true, isMeantOnce: true })

/** The service may still be working on a request that the app has given up. */
const LATE_MS = 2500

function failUnheard(error: unknown): never {
  if (isRefusal(error)) throw error
  const cause = error instanceof ApiException ? error.cause : error
  throw new UnclearAnswerError('没有收到结果，再充一次同样的金额不会重复扣费', undefined, undefined, cause)
}

/** Looks for a lost payment. Returns what the pool contains if nothing needs to be paid any more. */
async function findEarlier(roomId: string, amount: number, readPool: () => Promise<number>) {
  await fillings.ready()
  const entry = fillings.state.get().find((one) => isLost(one) && one.place === roomId)
  if (!entry) return undefined
  const lost = { amount: readInt(entry.details.amount), before: readInt(entry.details.before) }
  let pool = await readPool()
  let deed = judgeFilling(amount, lost, pool, true)
  if (deed === 'wait') {
    await awaitLanding([entry])
    pool = await readPool()
    deed = judgeFilling(amount, lost, pool, false)
  }
  if (deed === 'pay') return undefined
  // the user now knows what the pool contains, so the next tap is a new payment
  await fillings.settle(entry.id)
  if (deed === 'done') return pool
  throw new UnclearAnswerError(`刚才的充值没有收到结果，福袋池现在有 ${pool} 铜币，还要充就再点一次`)
}

/**
 * Pays only once, even if the same amount is sent several times without an answer. `isEarlier` is true if an earlier
 * tap has paid it.
 */
export async function fillPoolOnce(
  roomId: string,
  amount: number,
  readPool: () => Promise<number>,
): Promise<FilledPool & { readonly isEarlier: boolean }> {
  const earlier = await findEarlier(roomId, amount, readPool)
  if (earlier !== undefined) return { pool: earlier, remainingCoins: undefined, isEarlier: true }

  const filling = { amount, before: await readPool() }
  let requestId = ''
  const send = () =>
    fillings.send({ place: roomId, key: String(amount), details: filling }, ({ id }) => {
      requestId = id
      return fillBagPool(roomId, amount, id)
    })
  async function findArrived(): Promise<FilledPool | undefined> {
    const pool = await readPool()
    if (judgeFilling(amount, filling, pool, false) !== 'done') return undefined
    await fillings.settle(requestId)
    return { pool, remainingCoins: undefined }
  }
  const filled = await changeSurely(send, async () => {
    const found = await findArrived()
    if (found) return found
    await new Promise((done) => setTimeout(done, LATE_MS))
    return findArrived()
  }).catch(failUnheard)
  // if the pool hasn't grown, the service has repeated its answer to an earlier payment that another tab has settled
  return { ...filled, isEarlier: filled.pool === filling.before }
}
