import type { Service } from '../../server'
import { keepPicture } from '../../shared/keepPicture'

/** Keeps what people upload until the service ends. */
export default function addUpload({ post, state }: Service) {
  const picture = { body: { file: 'file' } } as const
  post('/upload/uploadImage', picture, ({ body }) => keepPicture(state, body.file))
  post('/upload/uploadChatImage', picture, ({ body }) => ({ url: keepPicture(state, body.file) }))
}
