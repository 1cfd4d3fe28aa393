import type { World } from '../world/makeWorld'
import type { Person } from '../world/records'

export interface ConversationMemory {
  content: string
  notes: string[]
  summaries: { enabled: boolean; turn_interval: number; accumulated_turns: number }
}

function makeMemories() {
  const memories = new Map<string, ConversationMemory>()
  return {
    of({ id }: Person, conversationId: string): ConversationMemory {
      const key = `${id} ${conversationId}`
      const known = memories.get(key) ?? {
        content: '',
        notes: ['用户怕黑，睡前会留一盏灯', '最近在准备一场重要的考试', '喜欢热可可，不加糖'],
        summaries: { enabled: false, turn_interval: 10, accumulated_turns: 0 },
      }
      memories.set(key, known)
      return known
    },
    /** The conversation has another name from now on. */
    rename({ id }: Person, before: string, after: string) {
      const known = memories.get(`${id} ${before}`)
      memories.delete(`${id} ${before}`)
      if (known) memories.set(`${id} ${after}`, known)
    },
  }
}

const known = new WeakMap<World, ReturnType<typeof makeMemories>>()

/** What is kept of each conversation for good, in whatever kind of talk. */
export function conversationMemories(state: World) {
  const memories = known.get(state) ?? makeMemories()
  known.set(state, memories)
  return memories
}
