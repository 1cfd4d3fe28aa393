/*
 * Lets a user keep several conversations with the same agent and move between them. The open
 * conversation is the archive whose message array is the very array held by the chat, so switching
 * just points the chat at another array. A chat has no archives until a second conversation is
 * created; only then is the first one wrapped in an archive too.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { conversationMemories } from '../../shared/conversationMemories'
import { forgetWords } from '../../shared/sharedPast'
import type { Chat, ChatArchive, ChatMessage, Person } from '../../world/records'

const NO_PERSONA = { persona_custom: false, persona_name: '', persona_sex: '', persona_prompt: '' }

/**
 * Compares the arrays themselves, not their contents. Code that changes an open conversation must
 * therefore edit the array in place; a copy assigned to the chat would leave it with no open
 * archive.
 */
const isOpen = (chat: Chat, archive: ChatArchive) => archive.messages === chat.messages

/** A user's conversations with one agent. Only one of them is open. */
export default function addArchives({ state, now, get, post }: Service) {
  const findArchive = (user: Person, id: string): { chat: Chat; archive: ChatArchive } => {
    for (const chat of state.chats) {
      // The owner is checked before the archives are searched, so an id from another user's chat
      // ends in the same 404 as an unknown one.
      const archive = chat.userId === user.id && chat.archives?.find((one) => one.id === id)
      if (archive) return { chat, archive }
    }
    throw refuse(404, '这个档案已经不在了')
  }
  const makeArchive = (name: string, messages: ChatMessage[]): ChatArchive => ({
    id: state.nextId(),
    name,
    createdAt: writeChinaTime(now()),
    messages,
    persona: NO_PERSONA,
  })

  /** Makes an archive of the first conversation, which keeps its memory. */
  function sealFirst(user: Person, { agentId, messages }: Chat): ChatArchive {
    const archive = makeArchive('最初的对话', messages)
    const memories = conversationMemories(state)
    // Memory is filed under the agent's id while there is one conversation. It moves to a key with
    // the archive's id, for example "7#12" for agent 7 and archive 12, which leaves the plain key
    // to no single archive.
    memories.put(user, `${agentId}#${archive.id}`, memories.take(user, agentId))
    return archive
  }

  get('/chat/archive/list', { query: { model_id: 'id' } }, ({ user, query }) => {
    const chat = state.chatOf(user.id, query.model_id)
    return (chat.archives ?? []).map((archive) => ({
      id: archive.id,
      name: archive.name,
      message_count: archive.messages.length,
      created_at: archive.createdAt,
      is_active: isOpen(chat, archive),
      ...archive.persona,
    }))
  })

  post('/chat/archive/create', { body: { model_id: 'id', name: 'text?' } }, ({ user, body }) => {
    const chat = state.chatOf(user.id, body.model_id)
    // Runs the sealing only once per chat, because the list is stored below and found here the
    // next time.
    const sealed = chat.archives ?? [sealFirst(user, chat)]
    const greeting = state.agents.get(chat.agentId)?.greeting ?? ''
    const first: ChatMessage = { id: state.nextId(), from: 'agent', text: greeting, createdAt: now() }
    // The first call finds one sealed conversation, so the new one is called "对话 2" unless the
    // user names it.
    const archive = makeArchive(body.name ?? `对话 ${sealed.length + 1}`, [first])
    chat.archives = [archive, ...sealed]
    // Shares the array with the new archive, so messages added to the chat later land in the
    // archive as well.
    chat.messages = archive.messages
    return { id: archive.id }
  })
  post('/chat/archive/switch', { body: { archive_id: 'id' } }, ({ user, body }) => {
    const { chat, archive } = findArchive(user, body.archive_id)
    chat.messages = archive.messages
  })
  post('/chat/archive/rename', { body: { archive_id: 'id', name: 'text' } }, ({ user, body }) => {
    findArchive(user, body.archive_id).archive.name = body.name
  })
  post('/chat/archive/delete', { body: { archive_id: 'id' } }, ({ user, body }) => {
    const { chat, archive } = findArchive(user, body.archive_id)
    // Without this the chat would go on with messages that belong to no archive.
    if (isOpen(chat, archive)) throw refuse(400, '正在聊的档案不能删除')
    chat.archives = chat.archives?.filter((one) => one !== archive)
    // Called with the messages of the removed archive, which is no longer in the chat's list at
    // this point.
    forgetWords(state, chat, archive.messages)
  })
  post(
    '/chat/archive/persona',
    { body: { archive_id: 'id', custom: 'bool', name: 'text?', sex: 'text?', prompt: 'text?' } },
    ({ user, body: { archive_id, custom, name = '', sex = '', prompt = '' } }) => {
      const { archive } = findArchive(user, archive_id)
      // The persona is replaced as a whole and never edited, since archives without one share the
      // same constant object.
      archive.persona = custom
        ? { persona_custom: true, persona_name: name, persona_sex: sex, persona_prompt: prompt }
        : NO_PERSONA
      archive.personaSince = now()
      return archive.persona
    },
  )
}
