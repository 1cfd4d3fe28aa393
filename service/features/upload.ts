import type { Service } from '../server'
import { keepPicture } from '../shared/keepPicture'

export default function addUpload({ post, state }: Service) {
  post('/upload/uploadImage', { body: { file: 'file' } }, ({ body }) => keepPicture(state, body.file))
  post('/upload/uploadChatImage', { body: { file: 'file' } }, ({ body }) => ({ url: keepPicture(state, body.file) }))
}
