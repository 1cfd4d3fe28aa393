import { awaitLanding, type FeatureOutbox, isLost, type OutboxEntry } from '../outbox'

/**
 * Finds the results of orders whose answers got lost, so that users don't pay for a second one. `load` returns all
 * results, and `isFrom` says whether one belongs to an order.
 */
export function createLostOrders<R>(
  outbox: FeatureOutbox,
  load: () => Promise<readonly R[]>,
  isFrom: (order: OutboxEntry, result: R) => boolean,
) {
  const findLost = () => outbox.state.get().filter(isLost)

  /** Returns the results of lost orders and removes these orders. Show the results: they aren't returned again. */
  async function settle(isMeant: (order: OutboxEntry, result: R) => boolean): Promise<readonly R[]> {
    await outbox.ready()
    if (findLost().length === 0) return []
    const results = await load()
    const found: R[] = []
    // not those that are being sent again by now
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
    /** Call this before ordering something else instead. It waits until lost orders can no longer arrive late. */
    async settleFirst(isMeant: (order: OutboxEntry) => boolean): Promise<readonly R[]> {
      const lost = findLost().filter(isMeant)
      if (lost.length === 0) return []
      const found = await settle(isMeant)
      return found.length > 0 ? found : awaitLanding(lost).then(() => settle(isMeant))
    },
  }
}
