import { type ApiClient, apiClient, loggingCall } from '../api'
import { asJsonObject } from '../json'

const ADDRESS_KEYS = ['url', 'imageUrl', 'image_url', 'avatarUrl', 'avatar_url', 'fileUrl', 'file_url', 'content_url']
const WRAPPERS = ['path', 'data', 'result']

/** Upload answers are an address, or an object that holds one somewhere. */
export function findUploadedUrl(answer: unknown): string | undefined {
  if (typeof answer === 'string') return answer.trim() || undefined
  const object = asJsonObject(answer)
  if (!object) return undefined
  for (const key of [...ADDRESS_KEYS, ...WRAPPERS]) {
    const found = findUploadedUrl(object[key])
    if (found) return found
  }
  return undefined
}

const TIME_LIMIT = 180_000

/** Stores a picture with the service and gives its address; nothing when the service refused it. */
export async function uploadImage(file: File, client: ApiClient = apiClient): Promise<string | undefined> {
  const body = new FormData()
  body.append('file', file)
  const options = { sendTimeout: TIME_LIMIT, receiveTimeout: TIME_LIMIT }
  return findUploadedUrl(await loggingCall(client.apiPost('/upload/uploadImage', { body, options })))
}
