/*
 * Sends the requests of an open chat: changing and deleting messages, uploading pictures, and
 * actions such as pokes, proposals, transfers and gifts. Each request carries its own failure text
 * for the user. Pokes, proposals and transfers go through `interact`, which follows the exchange
 * and unwraps the answer, and their messages are then read into a turn. A gift returns nothing and
 * can be aborted by its signal.
 */
import {
  ApiException,
  apiDelete,
  apiGet,
  apiPost,
  apiPut,
  encodePathSegment,
  type PostInput,
  raisingCall,
} from '@/core/api'
import { pickInt, readTruthy } from '@/core/fields'
import { asJsonObject, type JsonObject } from '@/core/json'
import { resolveMediaUrl } from '@/core/media/addresses'
import { findUploadedUrl, uploadFile } from '@/core/media/upload'
import { type Exchange, followExchange } from '@/shared/microChat/api'
import { findRecord } from '@/shared/microChat/records/findRecord'
import { readMicroChatMessages } from '@/shared/microChat/records/messageList'
import { readRomanceRelation } from '@/shared/microChat/records/romance'
import type { VoiceRoad } from '@/shared/paidVoice'
import { type PurchasedItem, readPurchasedItems } from './purchasedItems'

/**
 * The id is encoded, so a slash or question mark in it stays part of this one segment. The paths
 * for rollback and voice are built on this one.
 */
const messagePath = (id: string) => `/deziv/chat/messages/${encodePathSegment(id)}`

export const deleteMessage = async (agentId: string, id: string): Promise<void> => {
  await raisingCall('删除消息失败', apiDelete(messagePath(id), { query: { model_id: agentId } }))
}

export const updateMessage = async (agentId: string, id: string, content: string): Promise<void> => {
  await raisingCall('修改消息失败', apiPut(messagePath(id), { query: { model_id: agentId }, body: { content } }))
}

/** Deletes all messages after this one and returns their number. */
export async function rollBackTo(agentId: string, id: string): Promise<number> {
  const call = apiPost(`${messagePath(id)}/rollback`, { query: { model_id: agentId } })
  // An answer without a readable count gives 0, so 0 doesn't prove that nothing was deleted. A
  // failed request throws instead.
  return pickInt(asJsonObject(await raisingCall('回溯失败', call)) ?? {}, ['deletedCount']) ?? 0
}

export const voiceRoadOf = (agentId: string, id: string): VoiceRoad => ({
  path: `${messagePath(id)}/voice`,
  query: { model_id: agentId },
})

/** Returns the URL of the uploaded picture. */
export async function uploadChatPicture(file: File): Promise<string> {
  const refusal = '图片上传失败，请稍后重试'
  const address = findUploadedUrl(await uploadFile('/upload/uploadChatImage', file, { refusal }))
  // The address may be relative, so it is checked after resolving. One that is absent or doesn't
  // become an http or https URL fails with the same text as a refused upload.
  if (!address || !/^https?:\/\//i.test(resolveMediaUrl(address))) throw new ApiException(refusal)
  return resolveMediaUrl(address)
}

/** Deletes an uploaded picture that isn't part of any message. */
export const discardPicture = async (imageUrl: string): Promise<void> => {
  await raisingCall('图片删除失败', apiPost('/upload/discardImage', { body: { imageUrl } }))
}

/** Loads a picture that the user has shared from another app. */
export async function readSharedPicture(address: string): Promise<File> {
  const picture = await (await fetch(address)).blob()
  // The name is whatever follows the last slash, such as cat.jpg for pictures/cat.jpg, and is
  // empty if the address ends with a slash. The type comes from the loaded data, not from the
  // name.
  return new File([picture], address.split('/').at(-1) ?? '', { type: picture.type })
}

/** For actions to which the agent replies. This takes as long as a reply to a text. */
const interact = async (path: string, line: Exchange, refusal: string, input: PostInput): Promise<JsonObject> => {
  // The options from `followExchange` are spread last, so they win over options of the same name
  // in `input`.
  const answer = await raisingCall(refusal, apiPost(path, { ...input, ...followExchange(line) }))
  // An answer that isn't an object, such as a bare list of messages, is wrapped under `messages`,
  // so that the callers can read both forms alike.
  return findRecord(asJsonObject(answer) ?? { messages: answer })
}

/**
 * The caller supplies `requestId`, so it can use the same one again when it repeats a poke.
 */
export async function sendPoke(agentId: string, requestId: string, line: Exchange) {
  const body = { modelId: agentId, requestId }
  const answer = await interact('/deziv/chat/poke', line, '戳一戳失败，请稍后重试', { body })
  return {
    turn: readMicroChatMessages(answer),
    /** The poke has arrived, but the user has too little energy for a reply. */
    isEnergyShort: readTruthy(answer.insufficientEnergy ?? answer.insufficient_energy),
  }
}

export async function sendProposal(agentId: string, requestId: string, line: Exchange) {
  // Here the agent goes into the query as `model_id`, while pokes and transfers send it in the
  // body as `modelId`.
  const input = { query: { model_id: agentId }, body: { requestId } }
  const answer = await interact('/deziv/chat/romance/propose', line, '恋爱邀请发送失败', input)
  const relation = asJsonObject(answer.relation)
  // Without a relation object in the answer, `relation` stays empty and isn't read. The messages
  // are returned either way.
  return { turn: readMicroChatMessages(answer.messages), relation: relation && readRomanceRelation(relation) }
}

export async function sendTransfer(agentId: string, requestId: string, amount: number, remark: string, line: Exchange) {
  const body = { modelId: agentId, requestId, amount, remark, microCurrencyVersion: 1 }
  // The whole record is passed to the reader, not just its `messages` as for a proposal.
  return readMicroChatMessages(await interact('/deziv/chat/transfer', line, '转账互动失败，请稍后重试', { body }))
}

export const fetchPurchasedItems = async (): Promise<PurchasedItem[]> =>
  readPurchasedItems(await raisingCall('已购商品加载失败', apiGet('/deziv/micro-store/inventory')))

/**
 * Aborting only ends the wait. The request may have reached the service by then, so an aborted
 * gift can still have been given.
 */
export async function giveItem(
  productId: string,
  agentId: string,
  requestId: string,
  note: string,
  signal: AbortSignal,
): Promise<void> {
  const path = `/deziv/micro-store/inventory/${encodePathSegment(productId)}/gift`
  await raisingCall('礼物赠送失败', apiPost(path, { body: { modelId: agentId, requestId, note }, signal }))
}
