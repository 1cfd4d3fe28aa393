/*
 * Makes the requests of the time mail: the home data, the lists of letters, and what can be done
 * with a single letter. Each function passes its call to `askObject` together with a text for the
 * failure, and a reader then turns the answer into a typed record. Nothing is kept between calls.
 */
import { apiGet, apiPost, askObject, encodePathSegment } from '@/core/api'
import { fieldsOf, readTruthy } from '@/core/fields'
import { readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { readTimeMailLetter, type TimeMailLetter } from './letter'
import { readTimeMailHome, type TimeMailHome } from './postOffice'

/** INBOX contains replies, SENT the letters of the user. */
export type MailFolder = 'INBOX' | 'SENT'

const ROOT = '/deziv/time-mail'

export const fetchTimeMailHome = async (): Promise<TimeMailHome> =>
  readTimeMailHome(await askObject('时光邮局暂时无法打开', apiGet(`${ROOT}/home`)))

/** `page` starts at 0, but at 1 in the request. */
export async function fetchTimeMailLetters(folder: MailFolder, page: number): Promise<ListPage<TimeMailLetter>> {
  const call = apiGet(`${ROOT}/letters`, { query: { folder, page: page + 1, size: 20 } })
  const answer = await askObject('信箱加载失败', call)
  const items = readObjectList(answer.items, readTimeMailLetter)
  return { items, hasMore: readTruthy(fieldsOf(answer)('hasMore')) }
}

/**
 * These are the names used in the app. `sendTimeMailLetter` translates them for the request, for
 * example `paperCode` to `stationeryCode`.
 */
export interface LetterToSend {
  readonly agentId: string
  readonly subject: string
  readonly body: string
  readonly paperCode: string
  readonly stampCode: string
  /** China time without a time zone, as `writeChinaTime` returns it. */
  readonly scheduledAt: string
  readonly isReplyRequested: boolean
  /**
   * Belongs to the pricing versions that `sendTimeMailLetter` adds. If the calculation of the cost
   * changes, those numbers have to change with it.
   */
  readonly maxAcceptedCost: number
}

/**
 * The `requestId` comes from the caller and isn't made here, so that a repeat can carry the id of
 * the first try.
 */
export async function sendTimeMailLetter(letter: LetterToSend, requestId: string): Promise<TimeMailLetter> {
  const body = {
    modelId: letter.agentId,
    subject: letter.subject,
    body: letter.body,
    stationeryCode: letter.paperCode,
    stampCode: letter.stampCode,
    scheduledAt: letter.scheduledAt,
    replyRequested: letter.isReplyRequested,
    maxAcceptedCost: letter.maxAcceptedCost,
    // the versions of the rules by which `maxAcceptedCost` was calculated
    stationeryPricingVersion: 2,
    stampPricingVersion: 1,
    requestId,
  }
  return readTimeMailLetter(await askObject('信件寄出失败', apiPost(`${ROOT}/letters`, { body })))
}

/**
 * The id is encoded so that a character such as a slash stays within its segment of the path.
 */
const letterAt = (id: string) => `${ROOT}/letters/${encodePathSegment(id)}`

export const fetchTimeMailLetter = async (id: string): Promise<TimeMailLetter> =>
  readTimeMailLetter(await askObject('信件加载失败', apiGet(letterAt(id))))

/**
 * The answer is read as a whole letter, so the caller can put it in place of the one it has.
 * Cancelling works the same way.
 */
export const markTimeMailLetterRead = async (id: string): Promise<TimeMailLetter> =>
  readTimeMailLetter(await askObject('信件状态更新失败', apiPost(`${letterAt(id)}/read`)))

export const cancelTimeMailLetter = async (id: string): Promise<TimeMailLetter> =>
  readTimeMailLetter(await askObject('信件撤回失败', apiPost(`${letterAt(id)}/cancel`)))

/** Free, because the postage was paid with the letter. */
export async function retryTimeMailReply(id: string, requestId: string): Promise<TimeMailLetter> {
  // The 0 tells the service that no cost is accepted for this retry.
  const call = apiPost(`${letterAt(id)}/reply/retry`, { body: { maxAcceptedCost: 0, requestId } })
  return readTimeMailLetter(await askObject('重新等待回信失败', call))
}
