import type { Service } from '../../server'
import type { Agent, Chat } from '../../world/records'

/** Marks an agent's new message as unread, and notifies the user. */
export function tellMessage(push: Service['push'], chat: Chat, agent: Agent, content: string) {
  chat.unread += 1
  push(chat.userId, {
    type: 'chat_message',
    model_id: agent.id,
    sender_name: agent.name,
    avatar: agent.avatarUrl,
    content,
  })
}
