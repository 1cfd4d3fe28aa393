/*
 * Moves conversations with friends into archives and back. Saving hands the friend's messages and
 * the agent's memory to an archive and leaves an empty chat; loading first saves a conversation in
 * progress the same way, then puts copies back, so an archive can be loaded repeatedly. The
 * archives of all users share one list in this closure, which ends with the process, so routes
 * must reach them through `archivesOf` or `find`.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { type ConversationMemory, conversationMemories } from '../../shared/conversationMemories'
import { describeMessages } from '../../shared/microMessages'
import type { Friend, PhoneMessage } from '../../world/phone'
import type { Person } from '../../world/records'

interface Archive {
  id: string
  /**
   * The link to the owner: an archive has no user id and belongs to whoever has this very object
   * among their friends.
   */
  friend: Friend
  name: string
  createdAt: number
  /**
   * The array the chat itself used until it was saved, not a copy.
   */
  messages: PhoneMessage[]
  memory: ConversationMemory
}

/** Writes a time as the service does: in China's time, without a time zone. */
const writeTime = (time: number) => writeChinaTime(time).slice(0, 19).replace('T', ' ')

/** Archived conversations of the phone's messenger, which users can restore. */
export default function addMicroArchives({ get, post, state, now }: Service) {
  let archives: Archive[] = []
  const { phone } = state
  const memories = conversationMemories(state)
  // Taking, reading and putting back a memory must use the same key, so all of them go through
  // here.
  const memoryOf = ({ agent }: Friend) => `sim:${agent.id}`

  /** Archives are deleted together with the friend. */
  const archivesOf = (user: Person) => archives.filter(({ friend }) => phone.friendsOf(user.id).includes(friend))
  // Another user's archive gives the same 404 as one that doesn't exist.
  const find = (user: Person, id: string): Archive => {
    const archive = archivesOf(user).find((one) => one.id === id)
    if (!archive) throw refuse(404, '这个存档已经不在了')
    return archive
  }
  const save = (user: Person, friend: Friend, name: string): Archive => {
    const { messages } = friend
    const memory = memories.take(user, memoryOf(friend))
    const archive = { id: state.nextId(), friend, name, createdAt: now(), messages, memory }
    archives = [archive, ...archives]
    // A new array is essential, since the archive now holds the old one and clearing that would
    // empty it. It also makes `microChat.ts` drop replies still pending, because it compares the
    // arrays by identity.
    friend.messages = []
    friend.unread = 0
    return archive
  }
  const describe = ({ id, name, createdAt, messages }: Archive) => ({
    id,
    name,
    message_count: messages.length,
    create_time: writeTime(createdAt),
  })

  get('/deziv/chat/archive/list', { query: { modelId: 'id' } }, ({ user, query }) =>
    archivesOf(user)
      .filter(({ friend }) => friend.agent.id === query.modelId)
      .map(describe),
  )
  post('/deziv/chat/archive/save', { body: { modelId: 'id', name: 'text?' } }, ({ user, body }) => {
    const friend = phone.friendOf(user.id, body.modelId)
    if (friend.messages.length === 0) throw refuse(400, '还没有聊天记录可以存档')
    // The count is taken before `save` adds the new archive: with two archives, the default name
    // is "存档 3". It covers the archives of all the user's friends, not only this one.
    return describe(save(user, friend, body.name ?? `存档 ${archivesOf(user).length + 1}`))
  })
  post('/deziv/chat/archive/load', { body: { archiveId: 'id' } }, ({ user, body }) => {
    const { friend, name, messages, memory } = find(user, body.archiveId)
    // Memory alone is reason enough to save, even when no messages are left. A chat with neither
    // gets no extra archive.
    if (friend.messages.length > 0 || memories.of(user, memoryOf(friend)).content)
      save(user, friend, `读取「${name}」之前`)
    // Copies the list so that later messages don't grow the archive. The message objects are still
    // shared, whereas the memory below is cloned deeply.
    friend.messages = [...messages]
    memories.put(user, memoryOf(friend), structuredClone(memory))
  })
  post('/deziv/chat/archive/rename', { body: { archiveId: 'id', name: 'text' } }, ({ user, body }) => {
    find(user, body.archiveId).name = body.name
  })
  post('/deziv/chat/archive/delete', { body: { archiveId: 'id' } }, ({ user, body }) => {
    const archive = find(user, body.archiveId)
    archives = archives.filter((one) => one !== archive)
  })
  const page = { query: { archiveId: 'id', beforeTime: 'text?', beforeId: 'id?', limit: 'int' } } as const
  get('/deziv/chat/archive/messages', page, ({ user, query }) => {
    const { messages } = find(user, query.archiveId)
    // `end` is exclusive, so the message named by `beforeId` isn't sent twice. With 100 messages
    // and a limit of 30, the first page is slice(70, 100), and asking before the message at index
    // 70 gives slice(40, 70).
    const end = query.beforeId ? messages.findIndex(({ id }) => id === query.beforeId) : messages.length
    return describeMessages(messages.slice(Math.max(0, end - query.limit), end), user.id).map((message) => ({
      ...message,
      createTime: writeTime(message.createTime),
    }))
  })
}
