import { refuse } from '../http/answers'
import type { World } from '../world/makeWorld'

const ENDINGS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'image/gif': 'gif',
}

/** Puts a picture on the shelf of uploads and answers its address. */
export function keepPicture(state: World, file: File): string {
  const ending = ENDINGS[file.type]
  if (!ending) throw refuse(400, '仅支持上传图片')
  const path = `/media/uploads/${state.nextId()}.${ending}`
  state.uploads.set(path, file)
  return path
}
