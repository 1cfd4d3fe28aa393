import { onAppLifecycle } from '@/core/appLife'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import * as phone from '@/platform/notificationPermission'
import { showToast, tellFailure } from '@/ui/feedback'

interface NotificationState {
  /** Nothing until the phone has told. */
  readonly permission: phone.NotificationPermission | undefined
  readonly busy: boolean
}

/** Whether the phone lets the app notify. It can change in the phone's settings, so each return asks again. */
export function createNotificationSetting(page: Pick<Page, 'onClose'>, tools = phone) {
  const state = stateHolder<NotificationState>({ permission: undefined, busy: false })
  const read = async () => {
    const permission = await tools.readNotificationPermission().catch(() => undefined)
    state.patch({ permission })
  }
  void read()
  page.onClose(
    onAppLifecycle((life) => {
      if (life === 'resumed') void read()
    }),
  )

  /** Asks while the phone still allows to ask; whoever has refused for good gets to the phone's settings. */
  async function change() {
    let permission = await tools.readNotificationPermission()
    if (permission === 'denied') {
      permission = await tools.requestNotificationPermission()
      state.patch({ permission })
      if (permission !== 'blocked') return
    }
    await tools.openNotificationSettings()
  }
  return {
    state,
    async change() {
      if (state.get().busy) return
      state.patch({ busy: true })
      try {
        await change()
      } catch (error) {
        tellFailure(error, '无法打开通知设置', showToast)
      } finally {
        state.patch({ busy: false })
      }
    },
  }
}
