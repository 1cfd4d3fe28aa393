import { apiDelete, apiPost, apiPut, askObject, raisingCall } from '@/core/api'
import type { JsonObject } from '@/core/json'
import { type Decoration, readPurchaseResult } from './records'

interface Failures {
  readonly purchase: string
  readonly equip: string
}

/** All kinds of decorations have the same requests, but with different paths. */
export const wardrobeRequests = <T extends Decoration>(
  path: string,
  readItem: (item: JsonObject) => T,
  failures: Failures,
) => ({
  /** Never pays more than the price that the user has seen. */
  async purchase({ id, priceEnergy }: T, requestId: string) {
    const call = apiPost(`${path}/${id}/purchase`, { body: { requestId, maxAcceptedPrice: priceEnergy } })
    return readPurchaseResult(await askObject(failures.purchase, call), readItem)
  },
  equip: async ({ id }: T): Promise<T> => readItem(await askObject(failures.equip, apiPut(`${path}/${id}/equip`))),
})

/** Only some kinds of decorations can be taken off. */
export async function takeOff(path: string, failure: string): Promise<void> {
  await raisingCall(failure, apiDelete(`${path}/equipped`))
}
