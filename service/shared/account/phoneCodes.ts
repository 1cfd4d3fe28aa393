import { refuse } from '../../http/answers'
import type { World } from '../../world/makeWorld'
import { oneFor } from '../oneFor'

/** Every code that the stand-in texts. */
const CODE = '123456'

const codesOf = oneFor<World, Set<string>>(() => new Set())

export function sendCode(state: World, phone: string) {
  if (!/^1\d{10}$/.test(phone))
    throw refuse(400, '手机号格式不正确', { status: 400, wrong: `"${phone}" is no bare number` })
  codesOf(state).add(phone)
  return { cooldown: 60 }
}

/** Refuses a wrong code and one that was never sent. A right one works until `spendCode`. */
export function checkCode(state: World, phone: string, code: string) {
  if (!codesOf(state).has(phone) || code !== CODE) throw refuse(400, '验证码错误或已过期')
}

/** A code opens one door once. */
export const spendCode = (state: World, phone: string) => void codesOf(state).delete(phone)

export const maskPhone = (phone: string) => phone.replace(/^(\d{3})\d{4}/, '$1****')
