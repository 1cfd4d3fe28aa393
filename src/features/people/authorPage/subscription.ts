/*
 * Keeps whether the user is subscribed to an author and lets a button switch it. Creating it
 * starts loading at once, and `toggle` does nothing until that has succeeded. A switch shows
 * immediately and is taken back if the service refuses it.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { showSnack, tellFailure } from '@/ui/feedback'
import { fetchSubscribed, setSubscribed } from './api'

interface SubscriptionState {
  /** Undefined until it is loaded, or if that fails. The button is hidden then. */
  readonly subscribed: boolean | undefined
  readonly busy: boolean
}

export function createSubscription(authorId: string) {
  const state = stateHolder<SubscriptionState>({ subscribed: undefined, busy: false })
  const load = async () => {
    try {
      state.patch({ subscribed: await fetchSubscribed(authorId) })
    } catch (error) {
      console.debug('读取订阅状态失败：', error)
    }
  }
  void load()
  return {
    state: state as Watchable<SubscriptionState>,
    async toggle() {
      const { subscribed, busy } = state.get()
      if (busy || subscribed === undefined) return
      haptic('selection')
      // Set before the first await, so a second tap finds `busy` and returns.
      state.set({ subscribed: !subscribed, busy: true })
      try {
        await setSubscribed(authorId, !subscribed)
        state.patch({ busy: false })
        showSnack(subscribed ? '已取消订阅' : '已订阅，作者发布新智能体时会通知你')
      } catch (error) {
        // `subscribed` still holds the value from before the tap, so this restores the old state
        // and frees the button.
        state.set({ subscribed, busy: false })
        tellFailure(error, subscribed ? '取消订阅失败，请稍后重试' : '订阅失败，请稍后重试')
      }
    },
  }
}
