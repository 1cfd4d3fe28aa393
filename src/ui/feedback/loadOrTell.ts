import { showToast } from './show'
import { tellFailure } from './tellFailure'

/** For what comes with its code at the first tap: without network the tap is answered too. */
export async function loadOrTell<T>(load: () => Promise<T>): Promise<T | undefined> {
  try {
    return await load()
  } catch (error) {
    tellFailure(error, '网络连接失败', showToast)
    return undefined
  }
}
