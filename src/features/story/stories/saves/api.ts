import { apiDelete, apiGet, apiPost, encodePathSegment, raisingCall } from '@/core/api'
import { removeSurely, setSurely } from '@/shared/outbox'
import { readStorySave, readStorySaves, type StorySave, type StorySaveEntry } from '../records/storySave'

const pathOf = (conversationId: string) => `/story/conversations/${encodePathSegment(conversationId)}`

export const fetchStorySaves = async (storyId: string): Promise<StorySaveEntry[]> =>
  readStorySaves(await raisingCall('存档列表加载失败', apiGet(`/story/${encodePathSegment(storyId)}/saves`)))

/** Makes this the current save. */
export const switchStorySave = async (conversationId: string): Promise<StorySave> =>
  readStorySave(await setSurely(() => raisingCall('切换存档失败', apiPost(`${pathOf(conversationId)}/switch`))))

/** An empty name restores the default one. */
export const renameStorySave = (conversationId: string, name: string): Promise<unknown> =>
  setSurely(() => raisingCall('存档改名失败', apiPost(`${pathOf(conversationId)}/rename`, { body: { name } })))

export const deleteStorySave = removeSurely((conversationId) =>
  raisingCall('删除存档失败', apiDelete(pathOf(conversationId))),
)
