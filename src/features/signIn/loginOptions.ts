/*
 * Keeps the ways to sign in that are on offer in one shared holder. The stored list can fill it
 * early, and a refresh then replaces it with the service's answer and stores that. Both simply set
 * the holder, so the stored list should be read before the refresh answers.
 */
import { type LoginOptions, parseLoginOptions } from '@/core/accounts'
import { apiGet } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { type Prefs, prefs } from '@/platform/prefs'

/**
 * Stores three texts in the order wechat, qq, phone. Reading checks only their number, so a new
 * order needs a new key.
 */
const KEY = 'login_options_v1'
const everything = parseLoginOptions(undefined)

/** Which ways to sign in the page offers; all until the service says otherwise. */
export const loginOptions = stateHolder<LoginOptions>(everything)

/** What the service said last time, for the moments before it answers now. */
export async function readCachedLoginOptions(store: Pick<Prefs, 'readTextList'> = prefs) {
  try {
    const known = await store.readTextList(KEY)
    if (known?.length !== 3) return
    // Only the exact text "false" hides a way: "true", "false", "true" hides qq alone.
    const [wechat, qq, phone] = known.map((text) => text !== 'false') as [boolean, boolean, boolean]
    loginOptions.set({ wechat, qq, phone })
  } catch (error) {
    console.warn(`[LoginOptions] 读本地缓存失败: ${error}`)
  }
}

async function fetchLoginOptions(): Promise<LoginOptions | undefined> {
  try {
    const { success, data } = await apiGet('/login/options', { options: { extra: { skipAuth: true } } })
    return success ? parseLoginOptions(data) : undefined
  } catch (error) {
    console.warn(`[LoginOptions] 读取登录方式失败，按全部显示处理: ${error}`)
    return undefined
  }
}

export async function refreshLoginOptions(store: Pick<Prefs, 'write'> = prefs) {
  // A failed request counts as everything allowed, and that is also what gets stored.
  const options = (await fetchLoginOptions()) ?? everything
  loginOptions.set(options)
  try {
    await store.write(KEY, [options.wechat, options.qq, options.phone].map(String))
  } catch (error) {
    console.warn(`[LoginOptions] 写本地缓存失败: ${error}`)
  }
}
