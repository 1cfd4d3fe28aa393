import { ApiException, apiErrorTextOr, hasCode, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { showInsufficientCoinsSheet } from '@/shared/coinShortage'
import type { GiftItem } from '@/shared/gifts'
import { forSameUser, isRefusal, outboxFor, setSurely, tellUnheardRefusal } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { sendLiveGift } from '../api'
import type { LiveGift } from '../records/messages'
import type { LivingPage } from './pageTimers'

const COINS_SHORT = 40203
const gifts = outboxFor('live-gift', { endsWithRefusal: true })

const keyOf = (giftCode: string, count: number) => `${giftCode}\n${count}`

/** The service has no code for this, only a message. */
const saysClosed = (error: unknown) =>
  error instanceof ApiException && /关闭了?礼物|不收礼物/.test(error.message.replace(/\s/g, ''))

/** Sends gifts. After a lost answer, the same gift is only paid once until it appears in the room. */
export function createGiving(page: LivingPage, roomId: string, onGiftsClosed: () => void) {
  const sending = stateHolder(false)
  /** When each gift of the user was last seen in the room. */
  const seenAt = new Map<string, number>()
  /** Request ids of gifts that have appeared in the room although their answer got lost. */
  const arrived = new Set<string>()
  let isChoosing = false

  function explain(error: unknown) {
    if (isFailureTold(error)) return
    const reason = apiErrorTextOr(error, '送礼失败，请稍后再试')
    if (!isRefusal(error)) showToast('没有收到结果，再送一次同样的礼物不会重复扣费', { place: 'centre', long: true })
    else if (!page.alive) tellUnheardRefusal({ text: '', reason }, '礼物没有送出')
    else if (hasCode(error, COINS_SHORT)) void showInsufficientCoinsSheet(page, reason)
    else tellFailure(error, '送礼失败，请稍后再试', (text) => showToast(text, { place: 'centre' }))
  }

  return {
    sending: sending as Watchable<boolean>,

    /** Returns true if the user needn't choose again: the gift was sent, or the room no longer accepts gifts. */
    async give({ giftCode }: Pick<GiftItem, 'giftCode'>, count: number): Promise<boolean> {
      if (sending.get()) return false
      sending.set(true)
      haptic('medium')
      const key = keyOf(giftCode, count)
      const startedAt = Date.now()
      let requestId = ''
      try {
        const sent = gifts.send({ place: roomId, key }, ({ id }) => {
          requestId = id
          return setSurely(() => sendLiveGift({ roomId, giftCode, count }, id))
        })
        const coins = await forSameUser(sent)
        showToast(coins === undefined ? '送出成功' : `送出成功，剩余 ${coins} 铜币`, { place: 'centre' })
        return true
      } catch (error) {
        if (!isRefusal(error) && (arrived.has(requestId) || (seenAt.get(key) ?? 0) >= startedAt)) {
          await gifts.settle(requestId)
          showToast('送出成功', { place: 'centre' })
          return true
        }
        explain(error)
        if (!saysClosed(error)) return false
        onGiftsClosed()
        return true
      } finally {
        sending.set(false)
      }
    },

    /**
     * While the user is choosing, a gift without an answer stays open, even if it appears in the room. The user was
     * told that sending it again costs nothing.
     */
    async choose(ask: () => Promise<unknown>) {
      isChoosing = true
      try {
        await ask()
      } finally {
        isChoosing = false
        for (const id of arrived) await gifts.settle(id)
      }
    },

    /** Call this when a gift of the user appears in the room. The same gift then counts as a new one. */
    async noteArrival({ giftCode, count }: Pick<LiveGift, 'giftCode' | 'count'>) {
      const key = keyOf(giftCode, count)
      seenAt.set(key, Date.now())
      await gifts.ready()
      const lost = gifts.state
        .get()
        .find((entry) => entry.place === roomId && entry.key === key && entry.state !== 'sending')
      if (!lost) return
      arrived.add(lost.id)
      if (!isChoosing) await gifts.settle(lost.id)
    },
  }
}

export type Giving = ReturnType<typeof createGiving>
