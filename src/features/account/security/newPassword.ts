import { isRefusal } from '@/shared/outbox'
import { showSnack } from '@/ui/feedback'
import { tellChangeFailure } from './tellChangeFailure'

const MAY_BE_VALID = '新密码可能已经生效，请先用新密码登录试试'

/** Shown if the answer to a new password got lost. */
export const UNCLEAR_PASSWORD = `没有收到结果，${MAY_BE_VALID}`

/**
 * Says why a new password wasn't set with a texted code. The service accepts a code only once, so after a lost answer it
 * may refuse the code because the password has already changed.
 */
export function createPasswordComplaint(refused: string) {
  let unheardCode = ''
  return (error: unknown, code: string) => {
    const mayBeValid = isRefusal(error) && code === unheardCode
    if (!isRefusal(error)) unheardCode = code
    tellChangeFailure(error, { refused, unclear: UNCLEAR_PASSWORD }, (text) =>
      showSnack(mayBeValid ? `${text}。${MAY_BE_VALID}` : text),
    )
  }
}

export interface CodeAndPassword {
  readonly code: string
  readonly password: string
  readonly confirmation: string
}

/** Checks a password that is set with a texted code. Returns the error, or undefined if everything is correct. */
export function validateSetPasswordForm({ code, password, confirmation }: CodeAndPassword): string | undefined {
  if (code.trim().length !== 6) return '请输入 6 位验证码'
  if (password.length < 6) return '新密码至少 6 位'
  if (password !== password.trim()) return '密码开头和结尾不能有空格'
  return password === confirmation ? undefined : '两次输入的密码不一样'
}
