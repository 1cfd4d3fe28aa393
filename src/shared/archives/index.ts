import { type JsonObject, readInt, readObjectList, textOf } from '@/core/json'
import { fetchArchiveList } from './api'

export { checkConversationSummary } from './api'

/**
 * One of the conversations that a user has with an agent. Only the active one can be continued; the others can be read.
 */
export interface ConversationArchive {
  /** Empty if the service sent none. Nothing can be done with the archive then. */
  readonly id: string
  readonly name: string
  readonly messageCount: number
  /** The service's text. It begins with the date. */
  readonly createdAt: string
  readonly isActive: boolean
  /** The whole record, from which other features read more, such as the archive's persona. */
  readonly source: JsonObject
}

const parseArchive = (source: JsonObject): ConversationArchive => ({
  id: textOf(source.id),
  name: textOf(source.name ?? '档案'),
  messageCount: readInt(source.message_count),
  createdAt: textOf(source.created_at),
  isActive: source.is_active === true,
  source,
})

export const fetchArchives = async (agentId: string): Promise<ConversationArchive[]> =>
  readObjectList(await fetchArchiveList(agentId), parseArchive)

export const fetchActiveArchive = async (agentId: string): Promise<ConversationArchive | undefined> =>
  (await fetchArchives(agentId)).find(({ isActive }) => isActive)
