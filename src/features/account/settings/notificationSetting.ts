import { onAppLifecycle } from '@/core/appLife'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import * as phone from '@/platform/notificationPermission'
import { showToast, tellFailure } from '@/ui/feedback'
import { askInDialog } from '@/ui/sheets'

interface NotificationState {
  /** Undefined until the phone has answered. */
  readonly permission: phone.NotificationPermission | undefined
  readonly busy: boolean
}

const explainSettings = () =>
  askInDialog({
    title: '在哪里更改通知权限',
    message:
      '用浏览器打开的：点地址栏旁边的图标，在这个网站的权限里把“通知”改成“允许”。\n\n从桌面图标打开的：到手机的系统设置里，在应用通知中找到“澜汀”。',
    actions: [{ label: '知道了', value: true }],
  })

/** Whether the phone allows notifications. It is read again when the user returns from the phone's settings. */
export function createNotificationSetting(page: Pick<Page, 'onClose'>, tools = { ...phone, explainSettings }) {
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

  /** Asks for the permission if the phone still allows that, and opens the phone's settings otherwise. */
  async function change() {
    let permission = await tools.readNotificationPermission()
    if (permission === 'denied') {
      permission = await tools.requestNotificationPermission()
      state.patch({ permission })
      if (permission !== 'blocked') return
    }
    if (await tools.openNotificationSettings()) return
    await tools.explainSettings()
    await read()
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
