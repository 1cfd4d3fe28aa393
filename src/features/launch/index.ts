import { session } from '@/core/session'
import { showSnack } from '@/ui/feedback'

/** Whether somebody is signed in, for whatever the app opens first. */
export const checkSessionAtStart = (): Promise<boolean> =>
  session.ensureSessionAtStart(() => showSnack('网络连接较慢，先进入应用，内容可能暂时无法更新'))
