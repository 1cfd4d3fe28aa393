/*
 * Lists chats with agents that were taken down and returns their messages. The list is a fixed
 * entry with times counted back from now, while the messages come from the user's chats in the
 * shared state. The two deziv routes answer with empty lists.
 */
import type { Service } from '../server'

/** Chats with agents that were taken down. Only the first sample account has one. */
const TAKEN_DOWN = {
  model_id: '10990',
  kind: 'ORDINARY',
  model_name: '雾港电台',
  model_avatar_url: '/media/avatars/radio.jpg',
  reason: 'OFFLINE',
  first_message: '这里是雾港电台，今晚的风向是西南。',
  last_message: '节目到这里就结束了。晚安，听众朋友。',
  can_chat: false,
}

export default function addDelistedChats({ get, state, now }: Service) {
  const list = { query: { page: 'int', limit: 'int', brief: 'int' } } as const
  get('/message/hidden-conversations', list, ({ user }) => ({
    items:
      user.phone === '13800000001'
        ? [{ ...TAKEN_DOWN, started_at: now() - 90 * 86_400_000, last_active: now() - 20 * 86_400_000 }]
        : [],
    hasMore: false,
  }))
  get('/deziv/chat/hidden-conversations', list, () => ({ items: [], hasMore: false }))

  const messages = { query: { model_id: 'id', latest: 'int?', limit: 'int' } } as const
  get('/message/hidden-conversations/messages', messages, ({ user, query }) => {
    const chat = state.chats.find(({ userId, agentId }) => userId === user.id && agentId === query.model_id)
    // Takes the last messages up to limit; a missing chat gives an empty list.
    const items = chat?.messages.slice(-query.limit) ?? []
    // next_before_id is the id of the first message returned, or undefined when there are none.
    return { items, next_before_id: items[0]?.id }
  })
  get('/deziv/chat/hidden-conversations/messages', messages, () => ({ items: [] }))
}
