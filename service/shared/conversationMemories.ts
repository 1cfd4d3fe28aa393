import { isQuestion, plain } from '../words/sentences'
import type { World } from '../world/makeWorld'
import type { PhoneMessage } from '../world/phone'
import type { Chat, ChatArchive, ChatMessage, Person } from '../world/records'
import { oneFor } from './oneFor'

export interface ConversationMemory {
  content: string
  /** What the user has said about themselves, in the agent's words. */
  notes: string[]
  /** When the user has corrected a note. It then counts more than what they have said before. */
  corrected: Map<string, number>
  /** Messages until this time have been searched for notes. So a deleted note doesn't come back. */
  notedUntil: number
  summaries: { enabled: boolean; turn_interval: number; accumulated_turns: number }
}

const ABOUT_ONESELF =
  /^我(?:叫|姓|是|怕|喜欢|不喜欢|讨厌|爱|住|养|会|最近|从小|家|的?生日|最喜欢|最爱|最怕|对.{1,8}过(?=敏))./

/** Returns the parts of a message in which users talk about themselves, worded as the agent's notes. */
const noteDown = (text: string): string[] =>
  (plain(text).match(/[^，。！；…~（）\s？]+？?/g) ?? [])
    .filter((part) => ABOUT_ONESELF.test(part) && !isQuestion(part))
    .map((part) => part.replace(/我(?!们)/g, '用户').replace(/你(?!们)/g, '我'))

/** The archive that is open in a chat, if it has any. */
export const openArchive = ({ archives, messages }: Chat): ChatArchive | undefined =>
  archives?.find((archive) => archive.messages === messages)

/** The id of the conversation that is open in a chat. */
export function openConversation(chat: Chat): string {
  const open = openArchive(chat)
  return open ? `${chat.agentId}#${open.id}` : chat.agentId
}

function makeMemories(state: World) {
  const memories = new Map<string, ConversationMemory>()
  /** Finds the messages of a chat, or of a friend or group in the messenger. Agents only take notes there. */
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
  const self = {
    of({ id }: Person, conversationId: string): ConversationMemory {
      const key = keyOf(id, conversationId)
      const known = memories.get(key) ?? {
        content: '',
        notes: [],
        corrected: new Map(),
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
    /** Takes the memory out of a conversation that is put into an archive. */
    take(user: Person, conversationId: string): ConversationMemory {
      const known = self.of(user, conversationId)
      memories.delete(keyOf(user.id, conversationId))
      return known
    },
    put({ id }: Person, conversationId: string, memory: ConversationMemory) {
      memories.set(keyOf(id, conversationId), memory)
    },
  }
  return self
}

/** The long-term memory of each conversation. */
export const conversationMemories = oneFor(makeMemories)
