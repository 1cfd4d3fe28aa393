import { type PendingAccountChoice, readPendingAccountChoice } from '@/core/accounts'
import { ApiException } from '@/core/api'
import { pickMessageText } from '@/core/fields'
import { asJsonObject, readBool, textOf } from '@/core/json'

/** What the service says to any proof of who somebody is: the tokens, or the step that is still missing. */
export type SignInAnswer =
  | { readonly next: 'bindPhone'; readonly ticket: string }
  | { readonly next: 'chooseAccount'; readonly choice: PendingAccountChoice }
  | {
      readonly next: 'done'
      readonly accessToken: string
      readonly refreshToken: string | undefined
      readonly userId: string | undefined
      /** The account was about to be deleted. */
      readonly isRestored: boolean
    }

/** `isChosen`: the account has been chosen, and nobody is asked a second time. */
export function readSignInAnswer(answer: unknown, isChosen = false): SignInAnswer {
  const fields = asJsonObject(answer)
  if (!fields) throw new Error('响应数据格式错误')
  // Only the boolean counts: an older service writes the text "true" for people who may bind later.
  const ticket = fields.need_bind_phone === true ? textOf(fields.bind_ticket).trim() : ''
  if (ticket) return { next: 'bindPhone', ticket }
  if (!isChosen && readBool(fields.need_select_account, 'trimmed')) {
    const choice = readPendingAccountChoice(fields)
    if (!choice) throw new ApiException('账号列表读取失败，请稍后重试')
    return { next: 'chooseAccount', choice }
  }
  const accessToken = pickMessageText(fields, ['token', 'access_token'])
  if (!accessToken) throw new Error('登录响应缺少访问令牌')
  return {
    next: 'done',
    accessToken,
    refreshToken: pickMessageText(fields, ['refresh_token', 'refreshToken']),
    userId: pickMessageText(fields, ['user_id', 'userId']),
    isRestored: (fields.logout_cancelled ?? fields.logoutCancelled) === true,
  }
}

/** The number is proved, but belongs to nobody yet: what makes a new account for it. */
export function registerTicketOf(error: unknown): string | undefined {
  if (!(error instanceof ApiException) || error.code !== 428) return undefined
  const ticket = asJsonObject(error.data)?.register_ticket
  return typeof ticket === 'string' ? ticket.trim() || undefined : undefined
}
