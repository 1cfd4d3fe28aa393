import { plain } from '../words/sentences'
import type { World } from '../world/makeWorld'
import type { PhoneMessage } from '../world/phone'
import type { ChatMessage, Person } from '../world/records'
import { oneFor } from './oneFor'

export interface ConversationMemory {
  content: string
  /** What the agent has written down of what people told it about themselves. */
  notes: string[]
  /** What was said until then is noted already; a deleted note stays deleted. */
  notedUntil: number
  summaries: { enabled: boolean; turn_interval: number; accumulated_turns: number }
}

const ABOUT_ONESELF =
  /^我(?:叫|姓|是|怕|喜欢|不喜欢|讨厌|爱|住|养|会|最近|从小|家|的?生日|最喜欢|最爱|最怕|对.{1,8}过敏)[^吗？]+$/

/** The parts of a message in which people tell of themselves, as an agent writes them down. */
const noteDown = (text: string): string[] =>
  (plain(text).match(/[^，。！；…~（）\s？]+？?/g) ?? [])
    .filter((part) => ABOUT_ONESELF.test(part))
    .map((part) => part.replace(/我(?!们)/g, '用户').replace(/你(?!们)/g, '我'))

function makeMemories(state: World) {
  const memories = new Map<string, ConversationMemory>()
  /** In chats, in the messenger and in its groups; elsewhere agents write nothing down. */
  const messagesOf = (userId: string, conversationId: string): readonly (ChatMessage | PhoneMessage)[] => {
    const [, kind, talkId] = /^(sim|sim-group):(.+)$/.exec(conversationId) ?? []
    if (kind === 'sim') return state.phone.friendsOf(userId).find(({ agent }) => agent.id === talkId)?.messages ?? []
    if (kind) return state.phone.groupsOf(userId).find(({ id }) => id === talkId)?.messages ?? []
    const [agentId, archiveId] = conversationId.split('#')
    const chat = state.findChat(userId, agentId ?? '')
    return (archiveId ? chat?.archives?.find(({ id }) => id === archiveId) : chat)?.messages ?? []
  }
  const keyOf = (userId: string, conversationId: string) => {
    const [, agentId] = /^sim:(.+)$/.exec(conversationId) ?? []
    return `${userId} ${conversationId} ${agentId ? state.phone.friendshipOf(userId, agentId) : ''}`
  }
  return {
    of({ id }: Person, conversationId: string): ConversationMemory {
      const key = keyOf(id, conversationId)
      const known = memories.get(key) ?? {
        content: '',
        notes: [],
        notedUntil: 0,
        summaries: { enabled: false, turn_interval: 10, accumulated_turns: 0 },
      }
      memories.set(key, known)
      const fresh = messagesOf(id, conversationId).filter(
        ({ from, createdAt }) => (from === 'user' || from === id) && createdAt > known.notedUntil,
      )
      known.notes = [...new Set([...known.notes, ...fresh.flatMap(({ text }) => noteDown(text))])]
      known.notedUntil = fresh.at(-1)?.createdAt ?? known.notedUntil
      return known
    },
    /** The conversation has another name from now on. */
    rename({ id }: Person, before: string, after: string) {
      const known = memories.get(keyOf(id, before))
      memories.delete(keyOf(id, before))
      if (known) memories.set(keyOf(id, after), known)
    },
  }
}

/** What is kept of each conversation for good, in whatever kind of talk. */
export const conversationMemories = oneFor(makeMemories)
