/*
 * Lists a user's conversations, pins and deletes them, and exports or searches their messages. The
 * messages tab and the history both start from `chatsOf`, which puts the most recently active chat
 * first; export, search and search context all read through `messagesOf`. Pins are held in a set
 * in memory, apart from the chats. Both lists count their pages from 0.
 */
import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../../server'
import { forgetWords } from '../../shared/sharedPast'
import type { Chat } from '../../world/records'

const PAGE_SIZE = 10

/** The conversations in the messages tab, and the user's history of agents. */
export default function addConversations({ get, post, put, state }: Service) {
  /** By person and agent. */
  const pinned = new Set<string>()
  const keyOf = ({ userId, agentId }: Pick<Chat, 'userId' | 'agentId'>) => `${userId} ${agentId}`

  // Chats without messages and those marked `gone` are left out, so a cleared conversation
  // disappears from both lists until it has a message again.
  const chatsOf = (userId: string) =>
    state.chats
      .filter((chat) => chat.userId === userId && chat.messages.length > 0 && !chat.gone)
      .toSorted((a, b) => activeAt(b) - activeAt(a))

  // The agent may be missing from `state`; the item is still returned, without a name or picture.
  const describe = (chat: Chat) => {
    const agent = state.agents.get(chat.agentId)
    return {
      type: 0,
      model_id: chat.agentId,
      model_name: agent?.name,
      model_avatar_url: agent?.avatarUrl,
      card_type: agent && agent.kind !== 'STANDARD' ? agent.kind : null,
      last_message: chat.messages.at(-1)?.text,
      last_active: writeChinaTime(activeAt(chat)),
      unread: chat.unread,
      pinned: pinned.has(keyOf(chat)),
    }
  }

  post('/message/getChatListPage', { query: { page: 'int', page_size: 'int' } }, ({ user, query }) => {
    const all = chatsOf(user.id).map(describe)
    // Pinned chats move to the front, and within each group the order by activity is kept. This
    // happens before paging, so pinned chats come first across all pages.
    const sorted = [...all.filter((item) => item.pinned), ...all.filter((item) => !item.pinned)]
    // Page 1 with a size of 20 ends at 40 and returns places 20 to 39. More pages exist if the
    // list is longer than 40.
    const end = (query.page + 1) * query.page_size
    return { items: sorted.slice(end - query.page_size, end), hasMore: end < sorted.length }
  })

  put('/message/conversation-pin', { query: { model_id: 'id', pinned: 'bool' } }, ({ user, query }) => {
    const key = keyOf({ userId: user.id, agentId: query.model_id })
    if (query.pinned) pinned.add(key)
    else pinned.delete(key)
  })

  post('/model/deleteConversation', { query: { model_id: 'id', type: 'int' } }, ({ user, query }) => {
    const place = state.chats.findIndex((chat) => chat.userId === user.id && chat.agentId === query.model_id)
    // Runs once at most. The test for a negative place is needed because `splice(-1, 1)` would
    // remove the last chat in the list, which may belong to someone else. The forgotten words come
    // from the archives if the chat has them, otherwise from its messages.
    for (const chat of place < 0 ? [] : state.chats.splice(place, 1))
      forgetWords(state, chat, chat.archives?.flatMap(({ messages }) => messages) ?? chat.messages)
    return true
  })

  // Uses `findChat` and falls back to an empty list, so an agent the user never talked to gives no
  // messages. Every sender other than the user becomes `assistant`.
  const messagesOf = (userId: string, agentId: string) =>
    (state.findChat(userId, agentId)?.messages ?? []).map((message) => ({
      id: message.id,
      role: message.from === 'user' ? 'user' : 'assistant',
      content: message.text,
      created_at: writeChinaTime(message.createdAt),
    }))

  get('/message/export', { query: { model_id: 'id' } }, ({ user, query }) => messagesOf(user.id, query.model_id))

  // Takes the last 100 matches before reversing, so the newest ones are kept and come first. The
  // search distinguishes upper and lower case.
  get('/message/search', { query: { model_id: 'id', keyword: 'text' } }, ({ user, query }) =>
    messagesOf(user.id, query.model_id)
      .filter(({ content }) => content.includes(query.keyword))
      .slice(-100)
      .reverse(),
  )

  get('/message/search/context', { query: { model_id: 'id', message_id: 'id' } }, ({ user, query }) => {
    const messages = messagesOf(user.id, query.model_id)
    const place = messages.findIndex(({ id }) => id === query.message_id)
    // Gives up to 15 messages on either side of the one found. Near the start, `Math.max` prevents
    // a negative index, which `slice` would count from the end: place 3 gives places 0 to 18.
    return place < 0 ? [] : messages.slice(Math.max(0, place - 15), place + 16)
  })

  get('/model/getHistoryList', { query: { page: 'int' } }, ({ user, query }) =>
    chatsOf(user.id)
      .slice(query.page * PAGE_SIZE, (query.page + 1) * PAGE_SIZE)
      .map((chat) => {
        const agent = state.agents.get(chat.agentId)
        return {
          id: `h${chat.agentId}`,
          type: 0,
          model_id: chat.agentId,
          model_name: agent?.name,
          avatar_url: agent?.pictureUrl,
          connect_number: agent?.connections ?? 0,
          create_time: writeChinaTime(activeAt(chat)),
        }
      }),
  )
}

/**
 * Time of the last message, or 0 for a chat without any. Being a `const`, it is set when the
 * module has loaded, which is before a request can call the functions above that use it.
 */
const activeAt = (chat: Chat) => chat.messages.at(-1)?.createdAt ?? 0
