import { askServedBuild, reloadApp } from '@/platform/servedBuild'
import { confirmInDialog } from '../sheets'
import { showToast } from './show'
import { tellFailure } from './tellFailure'

/** The server has a new version and no longer has the code of the one that is open. */
export const RENEWED = {
  title: '澜汀有新版本了',
  message: '刷新一下就能接着用，没写完的内容会替你留着',
  yes: '刷新',
  no: '稍后',
}

/**
 * Loads code that is needed for the first time, after a tap. If that fails, the user is told why the tap had no effect.
 */
export async function loadOrTell<T>(load: () => Promise<T>): Promise<T | undefined> {
  try {
    return await load()
  } catch (error) {
    const served = await askServedBuild()
    if (!served) {
      tellFailure(error, '网络连接失败', showToast)
      return undefined
    }
    // After a short break of the network a second try may help. Some browsers never request a failed file again until
    // the page is reloaded.
    const code = served === 'same' ? await load().catch(console.debug) : undefined
    if (!code && (await confirmInDialog(served === 'same' ? { ...RENEWED, title: '没能打开' } : RENEWED))) reloadApp()
    return code || undefined
  }
}
