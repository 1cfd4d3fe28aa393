import { isAppResumed, onAppLifecycle } from '@/core/appLife'
import type { Page } from '@/core/router'
import type { Conversation } from '@/shared/microChat/conversation'
import type { MicroChatMessage } from '@/shared/microChat/records/message'

const EVERY_MS = 3000
const MOST_LOOKS = 15

const isWaitingPayment = ({ messageType, storeCard }: MicroChatMessage) =>
  messageType === 'STORE_PAYMENT_REQUEST' && ['', 'WAITING'].includes(storeCard?.paymentStatus.toUpperCase() ?? '')

/** Whether the agent is going to reply to a gift or a request for payment. */
const awaitsStoreReply = (messages: readonly MicroChatMessage[]): boolean =>
  messages.at(-1)?.messageType === 'STORE_GIFT' || messages.some(isWaitingPayment)

/**
 * The service doesn't announce the agent's reply to a gift or a request for payment. So the chat loads its messages
 * repeatedly for a while, as long as it is visible.
 */
export function followStoreOrders(page: Page, { state, look }: Pick<Conversation, 'state' | 'look'>) {
  let timer: ReturnType<typeof setInterval> | undefined
  let looks = 0
  let isLooking = false
  /** The messages for which this was last decided. Loading them again without a change must not prolong the wait. */
  let seen = state.get().messages

  const stop = () => {
    clearInterval(timer)
    timer = undefined
  }
  const tick = async () => {
    if (looks >= MOST_LOOKS || !isAppResumed()) return stop()
    if (isLooking || !page.isCurrent()) return
    looks++
    isLooking = true
    await look()
    isLooking = false
  }
  const update = () => {
    if (!awaitsStoreReply(state.get().messages)) return stop()
    if (timer || !isAppResumed()) return
    looks = 0
    timer = setInterval(() => void tick(), EVERY_MS)
  }
  const ends = [
    state.watch(({ messages }) => {
      if (messages === seen) return
      seen = messages
      update()
    }),
    onAppLifecycle(update),
    stop,
  ]
  update()
  page.onClose(() => {
    for (const end of ends) end()
  })
}
