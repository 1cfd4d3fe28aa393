import { apiPost, raisingCall } from '@/core/api'
import { pickInt } from '@/core/fields'
import { asJsonObject, readText } from '@/core/json'

const FAILED = '验证码发送失败，请稍后再试'

const readCooldown = (data: unknown) => pickInt(asJsonObject(data) ?? {}, ['cooldown']) ?? 60

/** Texts a code to a typed number; answers after how many seconds the next one may be asked for. */
export async function sendLoginSmsCode(phone: string): Promise<number> {
  // Nobody need be signed in for it, so it goes out without a token and no refusal can end a session.
  const options = { extra: { skipAuth: true } }
  return readCooldown(await raisingCall(FAILED, apiPost('/login/sms/send', { body: { phone }, options })))
}

/** Texts a code to the number that the account has; `phone` is that number, masked. */
export async function sendCurrentPhoneCode(): Promise<{ cooldown: number; phone: string }> {
  const data = await raisingCall(FAILED, apiPost('/login/phone/change/send-current'))
  return { cooldown: readCooldown(data), phone: readText(asJsonObject(data)?.phone) }
}
