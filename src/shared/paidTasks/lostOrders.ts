import { awaitLanding, type FeatureOutbox, isLost, type OutboxEntry } from '../outbox'

/**
 * Finds what came of orders whose answers got lost: nobody is to pay for a second one beside it. `load` brings whatever
 * was made, and `isFrom` tells of which order.
 */
export function createLostOrders<R>(
  outbox: FeatureOutbox,
  load: () => Promise<readonly R[]>,
  isFrom: (order: OutboxEntry, result: R) => boolean,
) {
  const findLost = () => outbox.state.get().filter(isLost)

  /** Ends the doubt about orders that something came of, and answers that: nothing tells the user of it again. */
  async function settle(isMeant: (order: OutboxEntry, result: R) => boolean): Promise<readonly R[]> {
    await outbox.ready()
    if (findLost().length === 0) return []
    const results = await load()
    const found: R[] = []
    // what goes out once more by now is the repeat, and must stay one
    for (const order of findLost()) {
      const result = results.find((one) => isFrom(order, one))
      if (!result || !isMeant(order, result)) continue
      found.push(result)
      void outbox.settle(order.id)
    }
    return found
  }

  return {
    settle,
    /** Before something else is ordered in their place: what may still arrive is waited for. */
    async settleFirst(isMeant: (order: OutboxEntry) => boolean): Promise<readonly R[]> {
      const lost = findLost().filter(isMeant)
      if (lost.length === 0) return []
      const found = await settle(isMeant)
      return found.length > 0 ? found : awaitLanding(lost).then(() => settle(isMeant))
    },
  }
}
