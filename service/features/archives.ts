/*
 * Lets a user keep several conversations with the same agent and move between them. Archives are
 * made lazily: the first call of create also files the conversation that was there before. Opening
 * one puts its message array into the chat, so the other code that uses the chat needs to know
 * nothing of archives. Each lookup by id goes through findArchive, which checks the owner.
 */
import { refuse } from '../answers'
import type { Service } from '../server'
import type { Chat, ChatMessage, Person } from '../world/records'

interface Archive {
  id: string
  chat: Chat
  name: string
  createdAt: string
  /** Of the one that is open, they stand in the chat itself. */
  messages: ChatMessage[]
  persona: { persona_custom: boolean; persona_name: string; persona_sex: string; persona_prompt: string }
}

/**
 * One object shared between archives, so a persona must be replaced and never changed in place.
 */
const NO_PERSONA = { persona_custom: false, persona_name: '', persona_sex: '', persona_prompt: '' }

/** The conversations that somebody has with one agent: one is open, the others are sealed. */
export default function addArchives({ state, now, get, post }: Service) {
  // Newest first, since add puts each one in front; the list route keeps this order.
  const archives: Archive[] = []
  /** A chat's archive that is open; a chat that never had a second conversation has none. */
  const open = new Map<Chat, Archive>()

  const findArchive = (user: Person, id: string): Archive => {
    const archive = archives.find((one) => one.id === id && one.chat.userId === user.id)
    if (!archive) throw refuse(404, '这个档案已经不在了')
    return archive
  }
  const add = (chat: Chat, name: string, messages: ChatMessage[]): Archive => {
    const archive = { id: state.nextId(), chat, name, createdAt: new Date(now()).toISOString(), messages }
    archives.unshift({ ...archive, persona: NO_PERSONA })
    // Returns the stored object, not the local one: renaming must reach the list, and delete
    // compares by identity.
    return archives[0] as Archive
  }
  const turnTo = (archive: Archive) => {
    open.set(archive.chat, archive)
    // The array is shared, not copied, so messages pushed to the chat also land in the archive.
    // Giving the chat a new array elsewhere would cut this link.
    archive.chat.messages = archive.messages
  }

  get('/chat/archive/list', { query: { model_id: 'id' } }, ({ user, query }) => {
    const chat = state.chatOf(user.id, query.model_id)
    return archives
      .filter((archive) => archive.chat === chat)
      .map(({ id, name, createdAt, messages, persona }) => ({
        id,
        name,
        message_count: messages.length,
        created_at: createdAt,
        is_active: open.get(chat)?.id === id,
        ...persona,
      }))
  })

  post('/chat/archive/create', { body: { model_id: 'id', name: 'text?' } }, ({ user, body }) => {
    const chat = state.chatOf(user.id, body.model_id)
    // Must happen before turnTo replaces the chat's messages, or the first conversation would be
    // lost. It is counted below, so the first new one is named 对话 2.
    if (!open.has(chat)) add(chat, '最初的对话', chat.messages)
    const greeting = state.agents.get(chat.agentId)?.greeting ?? ''
    const first: ChatMessage = { id: state.nextId(), from: 'agent', text: greeting, createdAt: now() }
    const count = archives.filter((archive) => archive.chat === chat).length
    const archive = add(chat, body.name ?? `对话 ${count + 1}`, [first])
    turnTo(archive)
    return { id: archive.id }
  })
  post('/chat/archive/switch', { body: { archive_id: 'id' } }, ({ user, body }) =>
    turnTo(findArchive(user, body.archive_id)),
  )
  post('/chat/archive/rename', { body: { archive_id: 'id', name: 'text' } }, ({ user, body }) => {
    findArchive(user, body.archive_id).name = body.name
  })
  post('/chat/archive/delete', { body: { archive_id: 'id' } }, ({ user, body }) => {
    const archive = findArchive(user, body.archive_id)
    // The chat still uses the messages of the open archive, so another one has to be opened first.
    if (open.get(archive.chat) === archive) throw refuse(400, '正在聊的档案不能删除')
    archives.splice(archives.indexOf(archive), 1)
  })
  post(
    '/chat/archive/persona',
    { body: { archive_id: 'id', custom: 'bool', name: 'text?', sex: 'text?', prompt: 'text?' } },
    ({ user, body: { archive_id, custom, name = '', sex = '', prompt = '' } }) => {
      const archive = findArchive(user, archive_id)
      // Without custom, the other fields sent are ignored and the old persona is dropped.
      archive.persona = custom
        ? { persona_custom: true, persona_name: name, persona_sex: sex, persona_prompt: prompt }
        : NO_PERSONA
      return archive.persona
    },
  )
}
