/*
 * Keeps the state behind the update request button. Creating it loads the current state; `ask`
 * sends one request at a time and none once the author has been asked today. Unlike a
 * subscription, a request shows as done only after the service has answered.
 */
import { isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { showSnack } from '@/ui/feedback'
import { fetchUpdateRequestState, requestAuthorUpdate, type UpdateRequestState } from './api'

interface ButtonState extends UpdateRequestState {
  readonly loading: boolean
  readonly busy: boolean
}

/** Lets readers ask the author for updates, once a day. */
export function createUpdateRequest(authorId: string) {
  const first = { loading: true, busy: false, isSelf: false, requestedToday: false, todayCount: 0 }
  const state = stateHolder<ButtonState>(first)
  const load = async () => {
    try {
      state.patch(await fetchUpdateRequestState(authorId))
    } catch (error) {
      console.debug('读取求更新状态失败：', error)
    }
    // Also reached after a failed load: the button then appears with the defaults and can still be
    // used.
    state.patch({ loading: false })
  }
  void load()
  return {
    state: state as Watchable<ButtonState>,
    async ask() {
      const { busy, requestedToday } = state.get()
      if (busy || requestedToday) return
      state.patch({ busy: true })
      try {
        // False means an earlier request today was already counted; the button is locked either
        // way, and just the message differs.
        const isFirst = await requestAuthorUpdate(authorId)
        state.patch({ requestedToday: true, busy: false })
        showSnack(isFirst ? '已经告诉 ta 了' : '今天已经求过啦')
      } catch (error) {
        state.patch({ busy: false })
        // Skipped if the user has already been told of this failure, to avoid a second message.
        if (!isFailureTold(error)) showSnack('没求成功，稍后再试')
      }
    },
  }
}
