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
  /** Nothing has come of it. The same amount goes out as a repeat, another one takes its place. */
  | 'pay'
  /** It may still be on its way, and another amount would be paid beside it. */
  | 'wait'
  /** It has arrived, and is what is wanted: nothing is paid. */
  | 'done'
  /** The pool has changed, perhaps also by bags: the user hears what it holds and decides anew. */
  | 'ask'

/** What the pool tells somebody who wants to pay `wanted` coins into it. */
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

/** By room; whoever leaves it and comes back may not know either. */
const fillings = outboxFor('bag pool', { endsWithRefusal: true, forgetsOvertaken: true, isMeantOnce: true })

/** The service may still be at work on what the app has given up. */
const LATE_MS = 2500

function failUnheard(error: unknown): never {
  if (isRefusal(error)) throw error
  const cause = error instanceof ApiException ? error.cause : error
  throw new UnclearAnswerError('没有收到结果，再充一次同样的金额不会重复扣费', undefined, undefined, cause)
}

/** What the pool holds after an earlier payment that was the same; nothing when this one is to be paid. */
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
  // from here on the user knows how things stand, and the next tap is a new payment
  await fillings.settle(entry.id)
  if (deed === 'done') return pool
  throw new UnclearAnswerError(`刚才的充值没有收到结果，福袋池现在有 ${pool} 铜币，还要充就再点一次`)
}

/** Paid once, however often the same amount is sent without an answer. `isEarlier`: it was paid by an earlier tap. */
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
  // the pool hasn't grown: another tab has found out about an earlier payment, which the service has answered again
  return { ...filled, isEarlier: filled.pool === filling.before }
}
