/*
 * Bundles the service requests behind the two wardrobes, one object for frames and one for
 * bubbles. requestsFor builds the part they share from a path, a display name and an item reader,
 * and each object adds its own `load`.
 */
import { apiGet, askObject } from '@/core/api'
import type { JsonObject } from '@/core/json'
import { animatedFrames } from '@/shared/avatars/animatedFrames'
import { fetchBubbleCatalogue } from '@/shared/chatBubble/api'
import { readBubbleItem } from '@/shared/chatBubble/bubbles'
import { type Decoration, takeOff, wardrobeRequests } from '@/shared/wardrobe'
import { readAvatarFrameCatalogue, readAvatarFrameItem } from './records'

/**
 * `name` becomes the start of the failure texts: '头像框' gives '头像框购买失败' for a purchase.
 */
const requestsFor = <T extends Decoration>(path: string, name: string, readItem: (item: JsonObject) => T) => ({
  ...wardrobeRequests(path, readItem, { purchase: `${name}购买失败`, equip: `${name}佩戴失败` }),
  unequip: () => takeOff(path, `${name}卸下失败`),
})

export const frameRequests = {
  ...requestsFor('/avatar-frames', '头像框', readAvatarFrameItem),
  async load() {
    const catalogue = readAvatarFrameCatalogue(await askObject('装扮中心暂时无法打开', apiGet('/avatar-frames')))
    // other records name a frame only by its code, its picture's key or its picture's URL
    for (const { code, assetKey, imageUrl, animatedUrl } of catalogue.items) {
      // Neither call is awaited, so the catalogue is returned without waiting for them.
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
