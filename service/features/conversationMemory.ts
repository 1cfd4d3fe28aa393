/*
 * Keeps, per user and conversation, a text the user writes, a list of notes and the settings for
 * summaries. Every handler goes through memoryOf, which makes the entry on first use, so even a
 * read of an unknown conversation stores one. Handlers then change that entry in place, and the
 * next request sees the change. All of it lives in a Map made when the routes are added, and lasts
 * no longer than that.
 */
import { refuse } from '../http/answers'
import type { Service } from '../server'

const MEMORY_LIMIT = 5000
const NOTE_LIMIT = 200

interface Memory {
  content: string
  notes: string[]
  summaries: { enabled: boolean; turn_interval: number; accumulated_turns: number }
}

/**
 * Spreading the string counts code points, so an emoji made of a surrogate pair is never cut in
 * half.
 */
const cut = (text: string, limit: number) => [...text].slice(0, limit).join('')

/** What is kept of a conversation for good: the user's text, the agent's notes, and how summaries add to the first. */
export default function addConversationMemory({ state, get, post }: Service) {
  const memories = new Map<string, Memory>()
  const memoryOf = (user: { id: string }, conversationId: string): Memory => {
    const key = `${user.id} ${conversationId}`
    const known = memories.get(key) ?? {
      content: '',
      notes: ['用户怕黑，睡前会留一盏灯', '最近在准备一场重要的考试', '喜欢热可可，不加糖'],
      summaries: { enabled: false, turn_interval: 10, accumulated_turns: 0 },
    }
    memories.set(key, known)
    return known
  }
  const conversation = { conversation_id: 'text' } as const

  get('/conversation/memories', { query: conversation }, ({ user, query }) => {
    const { content } = memoryOf(user, query.conversation_id)
    const record = { id: state.nextId(), conversation_id: query.conversation_id, content }
    return { memories: content ? [record] : [] }
  })
  post(
    '/conversation/permanent-memory',
    { body: { ...conversation, content: 'text?' } },
    ({ user, body: { conversation_id, content = '' } }) => {
      if ([...content].length > MEMORY_LIMIT) throw refuse(400, `永久记忆最多 ${MEMORY_LIMIT} 字`)
      memoryOf(user, conversation_id).content = content
    },
  )

  // Math.max keeps the countdown at 0 when the interval was shortened below the turns already
  // accumulated.
  const describe = ({ summaries }: Memory) => ({
    ...summaries,
    energy_cost_per_summary: 2,
    turns_until_summary: Math.max(summaries.turn_interval - summaries.accumulated_turns, 0),
  })
  get('/conversation/auto-summary/config', { query: conversation }, ({ user, query }) =>
    describe(memoryOf(user, query.conversation_id)),
  )
  post(
    '/conversation/auto-summary/config',
    { body: { ...conversation, enabled: 'bool', turn_interval: 'int' } },
    ({ user, body: { conversation_id, enabled, turn_interval } }) => {
      const memory = memoryOf(user, conversation_id)
      const isSwitched = enabled !== memory.summaries.enabled
      // Turning summaries on or off starts the count again; changing only the interval keeps it.
      // With 4 turns accumulated, going from interval 10 to 6 leaves 2 until the summary.
      const accumulated = isSwitched ? 0 : memory.summaries.accumulated_turns
      memory.summaries = { enabled, turn_interval, accumulated_turns: accumulated }
      return describe(memory)
    },
  )

  get('/conversation/agent-notes', { query: conversation }, ({ user, query }) => ({
    notes: memoryOf(user, query.conversation_id).notes,
  }))
  post(
    '/conversation/agent-notes/update',
    { body: { ...conversation, old_content: 'text', new_content: 'text' } },
    ({ user, body }) => {
      const memory = memoryOf(user, body.conversation_id)
      if (!memory.notes.includes(body.old_content)) throw refuse(404, '这条记忆已经不在了')
      const kept = cut(body.new_content, NOTE_LIMIT)
      // The Set merges duplicates when the new text equals another note: changing A to B in [A, B]
      // leaves [B].
      memory.notes = [...new Set(memory.notes.map((note) => (note === body.old_content ? kept : note)))]
      return { notes: memory.notes, truncated: kept !== body.new_content, max_chars: NOTE_LIMIT }
    },
  )
  post(
    '/conversation/agent-notes/delete',
    { body: { ...conversation, content: 'text?', clear: 'bool?' } },
    ({ user, body }) => {
      const memory = memoryOf(user, body.conversation_id)
      // clear wins over content; with neither given, nothing matches and the notes stay. An absent
      // note is no error here, unlike in the update.
      memory.notes = body.clear ? [] : memory.notes.filter((note) => note !== body.content)
      return { notes: memory.notes }
    },
  )
}
