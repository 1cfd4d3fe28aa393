import type { Service } from '../../server'
import { keepPicture } from '../../shared/keepPicture'

export default function addChatBackgrounds({ post, delete: remove, state }: Service) {
  const { phone } = state
  post('/deziv/chat/background', { body: { model_id: 'id', file: 'file' } }, ({ user, body }) => {
    const friend = phone.friendOf(user.id, body.model_id)
    friend.backgroundUrl = keepPicture(state, body.file)
    return { chatBackgroundUrl: friend.backgroundUrl }
  })
  remove('/deziv/chat/background', { query: { model_id: 'id' } }, ({ user, query }) => {
    phone.friendOf(user.id, query.model_id).backgroundUrl = undefined
  })
  post('/deziv/group/:id/background', { body: { file: 'file' } }, ({ user, body, params: { id = '' } }) => {
    const group = phone.groupOf(user.id, id)
    group.backgroundUrl = keepPicture(state, body.file)
    return { chatBackgroundUrl: group.backgroundUrl }
  })
  remove('/deziv/group/:id/background', ({ user, params: { id = '' } }) => {
    phone.groupOf(user.id, id).backgroundUrl = undefined
  })
}
