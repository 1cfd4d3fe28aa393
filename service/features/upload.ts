import { refuse } from '../http/answers'
import type { Service } from '../server'

const ENDINGS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'image/gif': 'gif',
}

/** Keeps what people upload until the service ends. */
export default function addUpload({ post, state }: Service) {
  const keep = (file: File) => {
    const ending = ENDINGS[file.type]
    if (!ending) throw refuse(400, '仅支持上传图片')
    const path = `/media/uploads/${state.nextId()}.${ending}`
    state.uploads.set(path, file)
    return path
  }
  post('/upload/uploadImage', { body: { file: 'file' } }, ({ body }) => keep(body.file))
  post('/upload/uploadChatImage', { body: { file: 'file' } }, ({ body }) => ({ url: keep(body.file) }))
}
