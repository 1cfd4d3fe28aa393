/*
 * Builds the save and clear requests for the background of one chat. Agents and groups share
 * `requestsFor` and differ in how the chat is identified: an agent by a `model_id` field, a group
 * by its place in the path.
 */
import { ApiException, apiDelete, encodePathSegment, raisingCall } from '@/core/api'
import { uploadFile } from '@/core/media/upload'
import { readChatBackground } from '@/shared/microChat/records/chatBackground'
import { findRecord } from '@/shared/microChat/records/findRecord'
import { setSurely } from '@/shared/outbox'

const SAVE_FAILED = '聊天背景保存失败'

/** The requests that change the background of one chat. */
export interface BackgroundRequests {
  /** Returns the URL of the picture. */
  readonly save: (picture: File) => Promise<string>
  readonly clear: () => Promise<unknown>
}

/** `fields` identify the chat if the path doesn't. */
const requestsFor = (path: string, fields: Readonly<Record<string, string>> = {}): BackgroundRequests => ({
  async save(picture) {
    const answer = await setSurely(() => uploadFile(path, picture, { fields, refusal: SAVE_FAILED }))
    const address = readChatBackground(findRecord(answer))
    // An answer without an address counts as a failure, so a caller gets either a URL or an
    // exception.
    if (!address) throw new ApiException(SAVE_FAILED)
    return address
  },
  // The same `fields` travel in the query here, but with the upload when saving.
  clear: () => setSurely(() => raisingCall('聊天背景重置失败', apiDelete(path, { query: fields }))),
})

export const requestsForAgent = (agentId: string) => requestsFor('/deziv/chat/background', { model_id: agentId })
export const requestsForGroup = (groupId: string) =>
  requestsFor(`/deziv/group/${encodePathSegment(groupId)}/background`)
