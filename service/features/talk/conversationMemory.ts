/*
 * Manages what is remembered about a conversation: a permanent text, automatic summaries added to
 * it, and a list of notes. All handlers fetch the same memory object through `memoryOf` and change
 * it in place. A summary is made when enough turns have been counted and the user can pay, and it
 * draws on the latest notes. Lengths are counted in code points, not UTF-16 units.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { type ConversationMemory, conversationMemories } from '../../shared/conversationMemories'

const MEMORY_LIMIT = 5000
const NOTE_LIMIT = 200
const SUMMARY_COST = 2

const cut = (text: string, limit: number) => [...text].slice(0, limit).join('')

/** The long-term memory of a conversation: the user's text, to which summaries are added, and the agent's notes. */
export default function addConversationMemory({ state, get, post, now }: Service) {
  const { of: memoryOf } = conversationMemories(state)
  const conversation = { conversation_id: 'text' } as const

  get('/conversation/memories', { query: conversation }, ({ user, query }) => {
    const { content } = memoryOf(user, query.conversation_id)
    // The id is new on each read, so it does not identify the memory from one request to the next.
    const record = { id: state.nextId(), conversation_id: query.conversation_id, content }
    return { memories: content ? [record] : [] }
  })
  post(
    '/conversation/permanent-memory',
    { body: { ...conversation, content: 'text?' } },
    ({ user, body: { conversation_id, content = '' } }) => {
      // Text from the user is refused when too long, whereas the text with an added summary is cut
      // to the same limit.
      if ([...content].length > MEMORY_LIMIT) throw refuse(400, `永久记忆最多 ${MEMORY_LIMIT} 字`)
      memoryOf(user, conversation_id).content = content
    },
  )

  // With an interval of 10 and 4 turns counted, 6 remain. The lower bound of 0 matters when the
  // count has passed the interval, for example after the interval was shortened.
  const describe = ({ summaries }: ConversationMemory) => ({
    ...summaries,
    energy_cost_per_summary: SUMMARY_COST,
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
      // Switching on or off starts the count again, but changing just the interval keeps it. With
      // 8 turns counted, lowering the interval from 10 to 5 makes a summary due at the next check.
      const accumulated = isSwitched ? 0 : memory.summaries.accumulated_turns
      memory.summaries = { enabled, turn_interval, accumulated_turns: accumulated }
      return describe(memory)
    },
  )

  /** The app calls this after each answer, so each call counts as a turn. */
  post('/conversation/summary/check', { body: conversation }, ({ user, body }) => {
    const memory = memoryOf(user, body.conversation_id)
    const { summaries } = memory
    if (!summaries.enabled) return { summarized: false }
    summaries.accumulated_turns++
    // When energy is short, the turn still counts and the count is not reset, so later checks try
    // again. The summary then covers more turns than the interval.
    if (summaries.accumulated_turns < summaries.turn_interval || user.purse.energy < SUMMARY_COST)
      return { summarized: false }
    user.purse.pay('energy', SUMMARY_COST, '自动整理')
    // Uses the last three notes, or a general phrase if there are none.
    const told = memory.notes.slice(-3).join('，') || '随意聊了聊'
    const summary = `最近 ${summaries.accumulated_turns} 轮：${told}。`
    // `filter(Boolean)` leaves out a memory without text, so the first summary does not begin with
    // a line break.
    memory.content = cut([memory.content, summary].filter(Boolean).join('\n'), MEMORY_LIMIT)
    // Must come after the summary is written, because its text names the number of turns.
    summaries.accumulated_turns = 0
    return { summarized: true }
  })

  get('/conversation/agent-notes', { query: conversation }, ({ user, query }) => ({
    notes: memoryOf(user, query.conversation_id).notes,
  }))
  post(
    '/conversation/agent-notes/update',
    { body: { ...conversation, old_content: 'text', new_content: 'text' } },
    ({ user, body }) => {
      const memory = memoryOf(user, body.conversation_id)
      // Notes have no ids; their full text identifies them. An outdated text is therefore refused.
      if (!memory.notes.includes(body.old_content)) throw refuse(404, '这条记忆已经不在了')
      const kept = cut(body.new_content, NOTE_LIMIT)
      // The set removes a duplicate when the new text equals another note: changing B to A in A,
      // B, C leaves A, C.
      memory.notes = [...new Set(memory.notes.map((note) => (note === body.old_content ? kept : note)))]
      // Stored under the shortened text, the form in which the note stands in the list.
      memory.corrected.set(kept, now())
      return { notes: memory.notes, truncated: kept !== body.new_content, max_chars: NOTE_LIMIT }
    },
  )
  post(
    '/conversation/agent-notes/delete',
    { body: { ...conversation, content: 'text?', clear: 'bool?' } },
    ({ user, body }) => {
      const memory = memoryOf(user, body.conversation_id)
      // `clear` takes precedence over `content`. With neither given, no note matches and the list
      // stays as it was.
      memory.notes = body.clear ? [] : memory.notes.filter((note) => note !== body.content)
      return { notes: memory.notes }
    },
  )
}
