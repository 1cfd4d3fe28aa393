import { publishTargets, type ShareTarget, writeHomePanel } from '@/platform/homeScreen'

/** The conversation in the app's panel on the phone's home screen. */
export interface HomePanelChat {
  readonly name: string
  readonly message: string
  readonly time: string
  readonly unread: number
  readonly avatar: string
  readonly target: string
}

const EMPTY: HomePanelChat = { name: '', message: '', time: '', unread: 0, avatar: '', target: '' }

const valuesOf = (chat: HomePanelChat) =>
  Object.fromEntries(Object.entries(chat).map(([name, value]) => [`sim_widget_${name}`, value]))

/** Without a chat the panel is cleared. Never fails. */
export async function updateHomePanel(chat?: HomePanelChat): Promise<void> {
  try {
    await writeHomePanel(chat ? { ...valuesOf(chat), sim_widget_updated_at: Date.now() } : valuesOf(EMPTY))
  } catch (error) {
    console.debug(chat ? '更新桌面小组件失败：' : '清空桌面小组件失败：', error)
  }
}

/** Sets the agents to whom other apps can share something. Never fails. */
export async function publishShareTargets(targets: readonly ShareTarget[]): Promise<void> {
  try {
    await publishTargets(targets)
  } catch (error) {
    console.debug('发布分享目标失败：', error)
  }
}

/** Call this at the end of a session, so that nobody else sees the user's chats. */
export async function clearHomeScreen(): Promise<void> {
  await Promise.all([updateHomePanel(), publishShareTargets([])])
}
