import { askServedBuild, reloadApp } from '@/platform/servedBuild'
import { confirmInDialog } from '../sheets'
import { showToast } from './show'
import { tellFailure } from './tellFailure'

/** The server was renewed while the app was open, and has no more of the old code. */
export const RENEWED = {
  title: '澜汀有新版本了',
  message: '刷新一下就能接着用，没写完的内容会替你留着',
  yes: '刷新',
  no: '稍后',
}

/** For what comes with its code at the first tap: that tap is answered too when the code doesn't come. */
export async function loadOrTell<T>(load: () => Promise<T>): Promise<T | undefined> {
  try {
    return await load()
  } catch (error) {
    const served = await askServedBuild()
    if (!served) {
      tellFailure(error, '网络连接失败', showToast)
      return undefined
    }
    // The network was gone for a moment; but some browsers never ask again for what failed once, until a reload.
    const code = served === 'same' ? await load().catch(console.debug) : undefined
    if (!code && (await confirmInDialog(served === 'same' ? { ...RENEWED, title: '没能打开' } : RENEWED))) reloadApp()
    return code || undefined
  }
}
