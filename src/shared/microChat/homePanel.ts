import { publishTargets, type ShareTarget, writeHomePanel } from '@/platform/homeScreen'

/** The conversation on the phone's home screen. */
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

/** Without a chat the panel is cleared. Never fails: nobody waits for it. */
export async function updateHomePanel(chat?: HomePanelChat): Promise<void> {
  try {
    await writeHomePanel(chat ? { ...valuesOf(chat), sim_widget_updated_at: Date.now() } : valuesOf(EMPTY))
  } catch (error) {
    console.debug(chat ? '更新桌面小组件失败：' : '清空桌面小组件失败：', error)
  }
}

/** Agents to whom other apps can share. Never fails either. */
export async function publishShareTargets(targets: readonly ShareTarget[]): Promise<void> {
  try {
    await publishTargets(targets)
  } catch (error) {
    console.debug('发布分享目标失败：', error)
  }
}

/** For the end of a session: the next one to hold the phone is to see nothing of it. */
export async function clearHomeScreen(): Promise<void> {
  await Promise.all([updateHomePanel(), publishShareTargets([])])
}
