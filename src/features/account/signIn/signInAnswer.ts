import { type PendingAccountChoice, readPendingAccountChoice } from '@/core/accounts'
import { ApiException } from '@/core/api'
import { pickMessageText } from '@/core/fields'
import { asJsonObject, readBool, textOf } from '@/core/json'

/** The service's answer to any proof of identity: tokens, or the step that is still missing. */
export type SignInAnswer =
  | { readonly next: 'bindPhone'; readonly ticket: string }
  | { readonly next: 'chooseAccount'; readonly choice: PendingAccountChoice }
  | {
      readonly next: 'done'
      readonly accessToken: string
      readonly refreshToken: string | undefined
      readonly userId: string | undefined
      /** Signing in has cancelled the deletion of the account. */
      readonly isRestored: boolean
    }

/** `isChosen`: the user has already chosen an account and isn't asked again. */
export function readSignInAnswer(answer: unknown, isChosen = false): SignInAnswer {
  const fields = asJsonObject(answer)
  if (!fields) throw new Error('响应数据格式错误')
  // Only the boolean counts, because an older service sends the text "true" for users who may bind a number later.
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

/** The number is verified but has no account yet. Returns the ticket for creating one. */
export function registerTicketOf(error: unknown): string | undefined {
  if (!(error instanceof ApiException) || error.code !== 428) return undefined
  const ticket = asJsonObject(error.data)?.register_ticket
  return typeof ticket === 'string' ? ticket.trim() || undefined : undefined
}
