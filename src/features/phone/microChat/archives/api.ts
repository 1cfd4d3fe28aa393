import { apiGet, apiPost, askList, askObject, raisingCall } from '@/core/api'
import { readObjectList } from '@/core/json'
import type { ListPage } from '@/core/pagedHolder'
import { type ArchivedMessage, type ChatArchive, readArchive, readArchivedMessage } from './archive'

const ARCHIVE = '/deziv/chat/archive'
const PAGE_SIZE = 50

export const fetchArchives = async (modelId: string): Promise<ChatArchive[]> =>
  readObjectList(await askList('存档加载失败', apiGet(`${ARCHIVE}/list`, { query: { modelId } })), readArchive)

/** Moves the current conversation into an archive and starts an empty one. */
export async function saveArchive(modelId: string, name: string): Promise<ChatArchive> {
  const call = apiPost(`${ARCHIVE}/save`, { body: { modelId, ...(name && { name }) } })
  return readArchive(await askObject('存档失败', call))
}

/** Restores an archive. The service archives the current conversation first. */
export const loadArchive = (archiveId: string) =>
  raisingCall('读档失败', apiPost(`${ARCHIVE}/load`, { body: { archiveId } }))

export const renameArchive = (archiveId: string, name: string) =>
  raisingCall('改名失败', apiPost(`${ARCHIVE}/rename`, { body: { archiveId, name } }))

export const deleteArchive = (archiveId: string) =>
  raisingCall('删除存档失败', apiPost(`${ARCHIVE}/delete`, { body: { archiveId } }))

/** Newest first. The cursor of the next page is the oldest message of this one. */
export async function fetchArchivedMessages(archiveId: string, cursor?: string): Promise<ListPage<ArchivedMessage>> {
  const before = cursor ? (JSON.parse(cursor) as { beforeTime?: string; beforeId?: string }) : {}
  const call = apiGet(`${ARCHIVE}/messages`, { query: { archiveId, ...before, limit: PAGE_SIZE } })
  const messages = readObjectList(await askList('存档消息加载失败', call), readArchivedMessage)
  const [oldest] = messages
  return {
    items: messages.toReversed(),
    hasMore: messages.length >= PAGE_SIZE,
    cursor: JSON.stringify({ beforeTime: oldest?.time || undefined, beforeId: oldest?.id || undefined }),
  }
}
