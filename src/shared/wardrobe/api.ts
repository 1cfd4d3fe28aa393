import { apiDelete, apiPost, apiPut, askObject, raisingCall } from '@/core/api'
import type { JsonObject } from '@/core/json'
import { type Decoration, readPurchaseResult } from './records'

interface Failures {
  readonly purchase: string
  readonly equip: string
}

/** Each kind is bought and worn by the same requests, under a path of its own. */
export const wardrobeRequests = <T extends Decoration>(
  path: string,
  readItem: (item: JsonObject) => T,
  failures: Failures,
) => ({
  /** Pays no more than the price that the user has seen. */
  async purchase({ id, priceEnergy }: T, requestId: string) {
    const call = apiPost(`${path}/${id}/purchase`, { body: { requestId, maxAcceptedPrice: priceEnergy } })
    return readPurchaseResult(await askObject(failures.purchase, call), readItem)
  },
  equip: async ({ id }: T): Promise<T> => readItem(await askObject(failures.equip, apiPut(`${path}/${id}/equip`))),
})

/** Some kinds can also be taken off. */
export async function takeOff(path: string, failure: string): Promise<void> {
  await raisingCall(failure, apiDelete(`${path}/equipped`))
}
