import { refuse } from '../http/answers'
import type { World } from '../world/makeWorld'

const ENDINGS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'image/gif': 'gif',
}

/** Keeps a picture until the service ends, and answers its path. */
export function keepPicture({ uploads, nextId }: World, file: File): string {
  const ending = ENDINGS[file.type]
  if (!ending) throw refuse(400, '仅支持上传图片')
  const path = `/media/uploads/${nextId()}.${ending}`
  uploads.set(path, file)
  return path
}
