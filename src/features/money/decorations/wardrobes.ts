/*
 * Sets up the shared wardrobe for avatar frames and for chat bubbles. The shared part handles
 * buying, wearing and taking off; here it gets the requests, the texts and what to do when the
 * worn item changes. Both creators build a new wardrobe on each call.
 */
import type { BubbleCatalogue, BubbleItem } from '@/shared/chatBubble/bubbles'
import { equippedBubble } from '@/shared/chatBubble/equippedBubble'
import { userProfile } from '@/shared/people/userProfile'
import { createWardrobe } from '@/shared/wardrobe'
import { showToast } from '@/ui/feedback'
import { bubbleRequests, frameRequests } from './api'
import type { AvatarFrameCatalogue, AvatarFrameItem } from './records'

export const createFrameWardrobe = () =>
  createWardrobe<AvatarFrameItem, AvatarFrameCatalogue>({
    name: 'frame',
    ...frameRequests,
    texts: {
      bought: '头像框已收入衣橱',
      duplicate: '这个头像框已经在衣橱里了',
      worn: (name) => `已佩戴 ${name}`,
      removed: '已恢复默认头像',
      removeFailed: '卸下失败，请稍后重试',
    },
    tell: (text) => showToast(text),
    // the user's own pages show the frame from their profile
    onWorn: () => void userProfile.refresh(),
  })

/**
 * `equippedBubble.set` is passed on directly and receives the worn bubble, so the chat follows the
 * wardrobe. After taking off, its value is undefined.
 */
export const createBubbleWardrobe = () =>
  createWardrobe<BubbleItem, BubbleCatalogue>({
    name: 'bubble',
    ...bubbleRequests,
    texts: {
      bought: '聊天气泡已永久解锁',
      duplicate: '这个气泡已经拥有',
      worn: (name) => `已使用 ${name}`,
      removed: '已恢复默认气泡',
      removeFailed: '恢复失败，请稍后重试',
    },
    tell: (text) => showToast(text, { place: 'centre' }),
    onWorn: equippedBubble.set,
  })

export type FrameWardrobe = ReturnType<typeof createFrameWardrobe>
export type BubbleWardrobe = ReturnType<typeof createBubbleWardrobe>
