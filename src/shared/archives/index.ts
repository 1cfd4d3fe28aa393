import { type JsonObject, readInt, readObjectList, textOf } from '@/core/json'
import { fetchArchiveList } from './api'

export { checkConversationSummary } from './api'

/** One of the conversations that a user has with one agent. Only one of them is open; the others can be read. */
export interface ConversationArchive {
  /** Empty when the service sent none: then nothing can be done with it. */
  readonly id: string
  readonly name: string
  readonly messageCount: number
  /** As the service writes it; the date comes first. */
  readonly createdAt: string
  readonly isActive: boolean
  /** All that came, for what belongs to other features, such as the persona of the archive. */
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
