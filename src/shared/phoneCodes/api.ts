import { apiPost, raisingCall } from '@/core/api'
import { pickInt } from '@/core/fields'
import { asJsonObject, readText } from '@/core/json'

const FAILED = '验证码发送失败，请稍后再试'

const readCooldown = (data: unknown) => pickInt(asJsonObject(data) ?? {}, ['cooldown']) ?? 60

/** Sends a code to the typed number. Returns the seconds until the next one can be requested. */
export async function sendLoginSmsCode(phone: string): Promise<number> {
  // This doesn't need a signed-in user. Without a token, a refusal can't end the session.
  const options = { extra: { skipAuth: true } }
  return readCooldown(await raisingCall(FAILED, apiPost('/login/sms/send', { body: { phone }, options })))
}

/** Sends a code to the account's own number. `phone` is that number, masked. */
export async function sendCurrentPhoneCode(): Promise<{ cooldown: number; phone: string }> {
  const data = await raisingCall(FAILED, apiPost('/login/phone/change/send-current'))
  return { cooldown: readCooldown(data), phone: readText(asJsonObject(data)?.phone) }
}
