import { refuse } from '../../http/answers'
import type { World } from '../../world/makeWorld'
import { oneFor } from '../oneFor'

/** The only code that the stand-in sends. */
const CODE = '123456'

const codesOf = oneFor<World, Set<string>>(() => new Set())

export function sendCode(state: World, phone: string) {
  if (!/^1\d{10}$/.test(phone))
    throw refuse(400, '手机号格式不正确', { status: 400, wrong: `"${phone}" is no bare number` })
  codesOf(state).add(phone)
  return { cooldown: 60 }
}

/** Refuses the request if the code is wrong or none was sent. A correct code stays valid until `spendCode`. */
export function checkCode(state: World, phone: string, code: string) {
  if (!codesOf(state).has(phone) || code !== CODE) throw refuse(400, '验证码错误或已过期')
}

/** Makes a used code invalid. */
export const spendCode = (state: World, phone: string) => void codesOf(state).delete(phone)

export const maskPhone = (phone: string) => phone.replace(/^(\d{3})\d{4}/, '$1****')
