/*
 * Accepts uploads of four picture types and keeps each in the world under a new path, which serves
 * as its URL.
 */
import { refuse } from '../http/answers'
import type { World } from '../world/makeWorld'

const ENDINGS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'image/gif': 'gif',
}

/** Stores an uploaded picture and returns its URL. */
export function keepPicture(state: World, file: File): string {
  // The declared MIME type decides, not the file name: `image/jpeg` gives `.jpg`, and a type
  // outside the table is refused with 400.
  const ending = ENDINGS[file.type]
  if (!ending) throw refuse(400, '仅支持上传图片')
  const path = `/media/uploads/${state.nextId()}.${ending}`
  state.uploads.set(path, file)
  return path
}
