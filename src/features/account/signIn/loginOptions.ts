import { type LoginOptions, parseLoginOptions } from '@/core/accounts'
import { stateHolder } from '@/core/holders'
import { devicePrefs, type Prefs } from '@/platform/prefs'
import { fetchLoginOptions } from './api'

const KEY = 'login_options_v1'
const everything = parseLoginOptions(undefined)

/** The ways to sign in that the page offers. All of them until the service says otherwise. */
export const loginOptions = stateHolder<LoginOptions>(everything)

/** The options are stored when the page is opened for the first time. If there are none, the user is new. */
export const isFirstVisit = stateHolder(false)

/** Reads the last answer of the service, which is used until the next one arrives. */
export async function readCachedLoginOptions(store: Pick<Prefs, 'readTextList'> = devicePrefs) {
  try {
    const known = await store.readTextList(KEY)
    isFirstVisit.set(!known)
    if (known?.length !== 3) return
    const [wechat, qq, phone] = known.map((text) => text !== 'false') as [boolean, boolean, boolean]
    loginOptions.set({ wechat, qq, phone })
  } catch (error) {
    console.warn(`[LoginOptions] 读本地缓存失败: ${error}`)
  }
}

async function askForLoginOptions(): Promise<LoginOptions | undefined> {
  try {
    return await fetchLoginOptions()
  } catch (error) {
    console.warn(`[LoginOptions] 读取登录方式失败，按全部显示处理: ${error}`)
    return undefined
  }
}

export async function refreshLoginOptions(store: Pick<Prefs, 'write'> = devicePrefs) {
  const options = (await askForLoginOptions()) ?? everything
  loginOptions.set(options)
  try {
    await store.write(KEY, [options.wechat, options.qq, options.phone].map(String))
  } catch (error) {
    console.warn(`[LoginOptions] 写本地缓存失败: ${error}`)
  }
}
