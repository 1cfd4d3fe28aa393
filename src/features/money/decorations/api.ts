import { apiDelete, apiGet, apiPost, apiPut, askObject, raisingCall } from '@/core/api'
import type { JsonObject } from '@/core/json'
import { animatedFrames } from '@/shared/avatars/animatedFrames'
import { fetchBubbleCatalogue } from '@/shared/chatBubble/api'
import { readBubbleItem } from '@/shared/chatBubble/bubbles'
import { type Decoration, readAvatarFrameCatalogue, readAvatarFrameItem, readPurchaseResult } from './records'

/** Both kinds of decoration are bought and worn by the same requests under another name. */
const requestsFor = <T extends Decoration>(path: string, name: string, readItem: (item: JsonObject) => T) => ({
  /** Pays no more than the price that the user has seen. */
  async purchase({ id, priceEnergy }: T, requestId: string) {
    const call = apiPost(`${path}/${id}/purchase`, { body: { requestId, maxAcceptedPrice: priceEnergy } })
    return readPurchaseResult(await askObject(`${name}购买失败`, call), readItem)
  },
  equip: async ({ id }: T): Promise<T> => readItem(await askObject(`${name}佩戴失败`, apiPut(`${path}/${id}/equip`))),
  async unequip(): Promise<void> {
    await raisingCall(`${name}卸下失败`, apiDelete(`${path}/equipped`))
  },
})

export const frameRequests = {
  ...requestsFor('/avatar-frames', '头像框', readAvatarFrameItem),
  async load() {
    const catalogue = readAvatarFrameCatalogue(await askObject('装扮中心暂时无法打开', apiGet('/avatar-frames')))
    // elsewhere records name a frame by its code, its picture's key or its picture's address alone
    for (const { code, assetKey, imageUrl, animatedUrl } of catalogue.items) {
      void animatedFrames.learn(code, imageUrl, animatedUrl)
      void animatedFrames.learn(assetKey, undefined, animatedUrl)
    }
    return catalogue
  },
}

export const bubbleRequests = {
  ...requestsFor('/chat-bubbles', '聊天气泡', readBubbleItem),
  load: fetchBubbleCatalogue,
}
