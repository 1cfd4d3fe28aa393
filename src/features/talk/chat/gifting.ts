import { apiErrorTextOr, hasCode, isFailureTold } from '@/core/api'
import { session } from '@/core/session'
import { CLOCK_ERROR_MS, serviceTime } from '@/core/signing'
import { openGiftSheet, settleGifts } from '@/features/money/gifts'
import { haptic } from '@/platform/phone'
import { showInsufficientCoinsSheet } from '@/shared/coinShortage'
import { energyOverview } from '@/shared/energy'
import type { GiftEvent, PendingGift } from '@/shared/gifts'
import { changeSurely, forSameUser, isRefusal } from '@/shared/outbox'
import { hideToast, showToast } from '@/ui/feedback'
import { fetchGiftHistory } from './api'
import type { OpenArchive } from './archivePlace'
import type { ChatStore } from './chatStore'
import { giftDeliveredMessage, giftFailedMessage, messageFromGiftEvent, pendingGiftMessage } from './records/message'

const COINS_SHORT = 40203
const TRIES = 4
const LOOK_AFTER_MS = [1000, 3000, 8000, 15_000]
const pause = (ms: number) => new Promise((done) => setTimeout(done, ms))

/** Sends gifts to the agent. The user can continue the chat meanwhile. */
export function createGifting(chat: ChatStore, archive: OpenArchive) {
  const { agentId, agent, state, page } = chat

  /** Waits a moment for the agent's answer, which comes after the gift has arrived. */
  async function awaitGiftFeedback(event: GiftEvent): Promise<GiftEvent> {
    for (let attempt = 0; attempt < TRIES; attempt++) {
      await pause(450 + 300 * attempt)
      if (!page.alive) return event
      try {
        const answered = (await fetchGiftHistory(agentId, undefined, 16)).find(({ id }) => id === event.id)
        if (answered?.feedback.trim()) return answered
      } catch {
        return event
      }
    }
    return event
  }

  const giftIds = () => new Set(state.get().messages.flatMap(({ giftEvent }) => giftEvent?.id ?? []))

  /** Looks for a gift whose answer got lost among the delivered ones, also after the user has left the chat. */
  async function findDelivered(
    { gift, message }: PendingGift,
    before: ReadonlySet<string>,
    since: number,
    isSameUser: () => boolean,
  ) {
    for (const wait of LOOK_AFTER_MS) {
      await pause(wait)
      if (!isSameUser()) return undefined
      const latest = await fetchGiftHistory(agentId, undefined, 16).catch(() => [])
      const found = latest.find(
        (event) =>
          !before.has(event.id) &&
          event.createdAt.getTime() > since &&
          event.giftAssetKey === gift.assetKey &&
          event.message.trim() === message.trim(),
      )
      if (!found) continue
      await settleGifts(agentId, [found])
      return found
    }
    return undefined
  }

  return {
    async sendGift(): Promise<void> {
      haptic('medium')
      chat.view().blurInput()
      chat.closePanels()
      const gift = await openGiftSheet({ agentId, agentName: agent.get().agentName })
      if (!gift || !page.alive) return
      const user = session.generation()
      const isSameUser = () => user === session.generation()
      const pending = pendingGiftMessage(gift)
      const place = archive.place()
      /** Whether the conversation that the gift was sent to is still open. */
      const isHere = async () => {
        await archive.resolve()
        return page.alive && archive.isOpen(place)
      }
      chat.addMessage(pending)
      showToast('礼物已提交，可以继续聊天', { place: 'centre' })
      const before = giftIds()
      // `before` may be incomplete, so older gifts are also excluded by their time.
      const since = serviceTime() - CLOCK_ERROR_MS
      try {
        const { event, alreadyProcessed } = await changeSurely(
          () => forSameUser(gift.sending),
          async () => {
            const found = await findDelivered(gift, before, since, isSameUser)
            return found && { event: found, alreadyProcessed: false }
          },
        )
        const answered = event.feedback.trim() ? event : await awaitGiftFeedback(event)
        if (!isSameUser()) return
        showToast(alreadyProcessed ? '礼物已经送达' : '礼物已送达', { place: 'centre' })
        void energyOverview.refresh()
        if (!(await isHere())) return
        const isAnswered = answered.feedback.trim() !== ''
        const card = isAnswered ? messageFromGiftEvent(answered) : giftDeliveredMessage(pending, answered)
        // A reload may have added the gift already.
        const isThere = state.get().messages.some(({ id, kind }) => id === card.id && kind === 'gift')
        if (isThere && !isAnswered) chat.removeMessages(pending.id)
        else chat.settleMessage(pending.id, card)
      } catch (error) {
        if (!isSameUser()) return
        const reason = isRefusal(error)
          ? apiErrorTextOr(error, '礼物没有送出，请稍后再试')
          : '没有收到结果，再送同一份不会重复扣费'
        // The user is told even after leaving the chat.
        if (hasCode(error, COINS_SHORT)) {
          // it still says that the gift was submitted
          hideToast()
          void showInsufficientCoinsSheet(page, reason)
        } else if (!isFailureTold(error)) showToast(reason, { place: 'centre', color: 'var(--error)' })
        if (await isHere()) chat.settleMessage(pending.id, giftFailedMessage(pending, reason))
      }
    },
  }
}
