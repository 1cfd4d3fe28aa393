import { type LoginOptions, parseLoginOptions } from '@/core/accounts'
import { apiGet, apiPost, raisingCall } from '@/core/api'
import { asJsonObject, readText } from '@/core/json'
import { settings } from '@/core/settings'
// not through its index, because that would add the fields' code to the first load
import { maskPhone } from '@/shared/phoneCodes/phoneNumber'

/** Read the answer with `readSignInAnswer`. It contains tokens, or the step that is still missing. */
function signInRequest(path: string, body: object, fallback: string): Promise<unknown> {
  // These requests don't need a session, so a refusal must not end one.
  return raisingCall(fallback, apiPost(path, { body, options: { extra: { skipAuth: true } } }))
}

export const loginWithSms = (phone: string, code: string) =>
  signInRequest('/login/loginWithSms', { phone, code }, '登录失败，请稍后重试')

export const loginWithPassword = (username: string, password: string) =>
  signInRequest('/login/loginWithPassword', { username, password }, '账号密码登录失败')

export const loginWithWeChat = (code: string) => signInRequest('/login/loginWithWx', { code }, '微信登录失败')

export const loginWithQq = (accessToken: string, openId: string) =>
  signInRequest(
    '/login/loginWithQQ',
    { qq: { access_token: accessToken, openid: openId, oauth_consumer_key: settings.qqAppId } },
    'QQ 登录失败，请稍后重试',
  )

export const registerWithSms = (ticket: string) =>
  signInRequest('/login/registerWithSms', { register_ticket: ticket }, '注册失败，请稍后重试')

export const selectAccount = (ticket: string, userId: string) =>
  signInRequest('/login/selectAccount', { select_ticket: ticket, user_id: userId }, '登录失败，请重新选择账号')

export const bindPhone = (ticket: string, phone: string, code: string) =>
  signInRequest('/login/bindPhone', { bind_ticket: ticket, phone, code }, '绑定失败，请稍后重试')

/** Returns the number that is now bound, partly hidden. */
export async function bindPhoneForCurrentUser(phone: string, code: string): Promise<string> {
  const call = apiPost('/login/bindPhoneForCurrentUser', { body: { phone, code } })
  return readText(asJsonObject(await raisingCall('绑定失败，请稍后重试', call))?.phone, maskPhone(phone))
}

/** Returns undefined if the service refuses. */
export async function fetchLoginOptions(): Promise<LoginOptions | undefined> {
  const { success, data } = await apiGet('/login/options', { options: { extra: { skipAuth: true } } })
  return success ? parseLoginOptions(data) : undefined
}
