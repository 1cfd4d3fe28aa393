/*
 * Sends changes of conversation archives to the service, each with its own text for a failure.
 * Creating and switching are plain calls, because `createConversationArchives` checks their
 * outcome itself; renaming and deleting go through the helpers of the outbox.
 */
import { apiPost, raisingCall } from '@/core/api'
import { removeSurely, setSurely } from '@/shared/outbox'

/** Closes the open conversation and starts a new one. */
export async function createArchive(agentId: string, name: string): Promise<void> {
  // An empty name is left out, so the body then has only `model_id`.
  const body = { model_id: agentId, ...(name && { name }) }
  await raisingCall('开启新对话失败', apiPost('/chat/archive/create', { body }))
}

/** Closes the open conversation and continues this one. */
export async function switchArchive(archiveId: string): Promise<void> {
  await raisingCall('切换对话失败', apiPost('/chat/archive/switch', { body: { archive_id: archiveId } }))
}

export async function renameArchive(archiveId: string, name: string): Promise<void> {
  const body = { archive_id: archiveId, name }
  await setSurely(() => raisingCall('重命名失败', apiPost('/chat/archive/rename', { body })))
}

export const deleteArchive = removeSurely((archiveId) =>
  raisingCall('删除档案失败', apiPost('/chat/archive/delete', { body: { archive_id: archiveId } })),
)
