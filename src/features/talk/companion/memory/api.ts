/*
 * Sends the requests for the memory, the summary settings and the agent's notes, and passes what
 * it reads through the parsers in records.ts. Each request goes through raisingCall with a text
 * for its failure. The memory and the settings are written as complete values through setSurely.
 * Changes of notes depend on the old text, so they are sent plainly here, and agentNotes.ts adds
 * the check for a lost answer.
 */
import { apiGet, apiPost, raisingCall } from '@/core/api'
import { asJsonObject } from '@/core/json'
import { setSurely } from '@/shared/outbox'
import { type AutoSummaryConfig, parseAutoSummaryConfig, readAgentNotes, readPermanentMemory } from './records'

/** The id is "agentId", "agentId#archiveId", or has a prefix for stories and for chats in the messenger. */
const of = (conversationId: string) => ({ query: { conversation_id: conversationId } })

export const fetchPermanentMemory = async (conversationId: string): Promise<string> =>
  readPermanentMemory(await raisingCall('记忆加载失败', apiGet('/conversation/memories', of(conversationId))))

export async function postPermanentMemory(conversationId: string, content: string): Promise<void> {
  const body = { conversation_id: conversationId, content }
  await setSurely(() => raisingCall('永久记忆保存失败', apiPost('/conversation/permanent-memory', { body })))
}

export async function fetchAutoSummaryConfig(conversationId: string): Promise<AutoSummaryConfig> {
  const call = apiGet('/conversation/auto-summary/config', of(conversationId))
  // An answer that isn't an object is parsed like an empty one and gives default settings, whereas
  // a failed request still rejects.
  return parseAutoSummaryConfig(asJsonObject(await raisingCall('摘要配置加载失败', call)) ?? {})
}

export async function postAutoSummaryConfig(
  conversationId: string,
  next: AutoSummaryConfig,
): Promise<AutoSummaryConfig> {
  // The count of accumulated turns is not sent. If the answer isn't an object, the caller gets its
  // own settings back, with the count it already had.
  const body = { conversation_id: conversationId, enabled: next.enabled, turn_interval: next.turnInterval }
  const send = () => raisingCall('摘要配置保存失败', apiPost('/conversation/auto-summary/config', { body }))
  const saved = asJsonObject(await setSurely(send))
  return saved ? parseAutoSummaryConfig(saved) : next
}

export const fetchAgentNotes = async (conversationId: string): Promise<string[]> =>
  readAgentNotes(await raisingCall('记忆加载失败', apiGet('/conversation/agent-notes', of(conversationId)))) ?? []

export function postAgentNoteUpdate(conversationId: string, oldNote: string, newNote: string): Promise<unknown> {
  // A note is identified by its old text. The answer is returned unparsed because the caller reads
  // both the notes and the length of a cut from it.
  const body = { conversation_id: conversationId, old_content: oldNote, new_content: newNote }
  return raisingCall('修改失败', apiPost('/conversation/agent-notes/update', { body }))
}

/** Deletes one note, or all if none is given. */
export function postAgentNoteDelete(conversationId: string, note?: string): Promise<unknown> {
  // Compares with undefined on purpose: an empty string still means one note and can't clear them
  // all.
  const what = note === undefined ? { clear: true } : { content: note }
  const call = apiPost('/conversation/agent-notes/delete', { body: { conversation_id: conversationId, ...what } })
  return raisingCall(note === undefined ? '清空失败' : '删除失败', call)
}
