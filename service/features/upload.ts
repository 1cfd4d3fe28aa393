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
  post('/upload/uploadImage', { body: { file: 'file' } }, ({ body: { file } }) => {
    const ending = ENDINGS[file.type]
    if (!ending) throw refuse(400, '仅支持上传图片')
    const path = `/media/uploads/${state.nextId()}.${ending}`
    state.uploads.set(path, file)
    return path
  })
}
