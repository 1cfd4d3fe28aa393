/** Shown if the answer to a new password got lost. */
export const UNCLEAR_PASSWORD = '没有收到结果，新密码可能已经生效，请先用新密码登录试试'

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
