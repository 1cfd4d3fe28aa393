/*
 * Stores uploaded pictures with keepPicture and answers with its result, bare on one route and
 * under url on the other.
 */
import type { Service } from '../../server'
import { keepPicture } from '../../shared/keepPicture'

/** Keeps uploaded files until the stand-in ends. */
export default function addUpload({ post, state }: Service) {
  const picture = { body: { file: 'file' } } as const
  post('/upload/uploadImage', picture, ({ body }) => keepPicture(state, body.file))
  post('/upload/uploadChatImage', picture, ({ body }) => ({ url: keepPicture(state, body.file) }))
}
