/*
 * Registers the routes through which a user adjusts one friendship in the phone's messenger and
 * searches its messages. Handlers look the friend up in `phone` under the caller's own id and then
 * read or change that object directly, with no separate save step.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { describeMessages } from '../../shared/microMessages'
import { describeRomance } from '../../shared/phone/describeRomance'

/**
 * Messages shown on either side of a search hit, so a context holds at most 10 + 1 + 10 = 21
 * messages.
 */
const AROUND = 10

export default function addFriendSettings({ get, put, delete: remove, state }: Service) {
  const { phone } = state
  const chat = { query: { model_id: 'id' } } as const

  put('/deziv/chat/remark', { body: { modelId: 'id', remarkName: 'text?' } }, ({ user, body }) => {
    const friend = phone.friendOf(user.id, body.modelId)
    // A request without `remarkName` clears the remark instead of keeping the old one.
    friend.remark = body.remarkName ?? ''
    return { remarkName: friend.remark }
  })
  remove('/deziv/chat/friend', chat, ({ user, query }) => phone.removeFriend(user.id, query.model_id))

  put('/deziv/chat/user-avatar', { body: { modelId: 'id', avatarUrl: 'text' } }, ({ user, body }) => {
    const friend = phone.friendOf(user.id, body.modelId)
    friend.userAvatarUrl = body.avatarUrl
    return { userAvatarUrl: friend.userAvatarUrl }
  })
  remove('/deziv/chat/user-avatar', chat, ({ user, query }) => {
    phone.friendOf(user.id, query.model_id).userAvatarUrl = undefined
  })
  const avatars = { ...chat, body: { userAvatarUrl: 'any?', agentAvatarUrl: 'any?' } } as const
  put('/deziv/chat/romance/avatars', avatars, ({ user, query, body }) => {
    const friend = phone.friendOf(user.id, query.model_id)
    if (!friend.couple) throw refuse(409, '你们还不是恋人')
    // The body fields are declared as 'any?', so anything that isn't a string becomes undefined.
    // Both pictures are assigned on every call: sending only one of them clears the other.
    const addressIn = (value: unknown) => (typeof value === 'string' ? value : undefined)
    friend.couple.userAvatarUrl = addressIn(body.userAvatarUrl)
    friend.couple.agentAvatarUrl = addressIn(body.agentAvatarUrl)
    return describeRomance(friend)
  })

  get('/deziv/chat/search', { query: { modelId: 'id', keyword: 'text' } }, ({ user, query }) =>
    describeMessages(
      phone.friendOf(user.id, query.modelId).messages.filter(({ text }) => text.includes(query.keyword)),
      user.id,
    ),
  )
  get('/deziv/chat/search/context', { query: { modelId: 'id', messageId: 'id' } }, ({ user, query }) => {
    const { messages } = phone.friendOf(user.id, query.modelId)
    const place = messages.findIndex(({ id }) => id === query.messageId)
    if (place < 0) throw refuse(404, '消息不存在')
    // The end of a slice is exclusive, hence the + 1. A hit at place 3 gives slice(0, 14): three
    // messages before it and ten after. Without Math.max the start would be -7, which slice counts
    // from the end of the list.
    return describeMessages(messages.slice(Math.max(0, place - AROUND), place + AROUND + 1), user.id)
  })
}
