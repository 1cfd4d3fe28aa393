import { type ApiClient, ApiException, apiClient, type RequestOptions, raisingCall } from '../api'
import { asJsonObject } from '../json'

const ADDRESS_KEYS = [
  'url',
  'imageUrl',
  'image_url',
  'avatarUrl',
  'avatar_url',
  'background_url',
  'fileUrl',
  'file_url',
  'ossUrl',
]
const WRAPPERS = ['content_url', 'path', 'data', 'result']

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

export interface UploadOptions {
  /** The form's field that holds the file. */
  readonly field?: string
  /** Further fields of the form. */
  readonly fields?: Readonly<Record<string, string>>
  /** The message if the service refuses without one. */
  readonly refusal?: string
  /** From 0 to 1. */
  readonly onProgress?: (share: number) => void
  /** Giving up ends the request. */
  readonly signal?: AbortSignal
  readonly options?: RequestOptions
  readonly client?: ApiClient
}

const TIME_LIMIT = 180_000

/** Uploads a file in a form and returns the answer's data. Fails with the service's message when it refuses. */
export function uploadFile(path: string, file: File, upload: UploadOptions = {}): Promise<unknown> {
  const { field = 'file', fields = {}, refusal = '上传失败，请重试', onProgress, signal, client = apiClient } = upload
  const body = new FormData()
  for (const [name, value] of Object.entries(fields)) body.append(name, value)
  body.append(field, file)
  const options = { sendTimeout: TIME_LIMIT, receiveTimeout: TIME_LIMIT, ...upload.options }
  const onSendProgress = onProgress && ((sent: number, total: number) => onProgress(total > 0 ? sent / total : 0))
  return raisingCall(refusal, client.apiPost(path, { body, options, signal, onSendProgress }))
}

/** Uploads a picture and returns its address. */
export async function uploadImage(file: File, upload: UploadOptions = {}): Promise<string> {
  const address = findUploadedUrl(
    await uploadFile('/upload/uploadImage', file, { refusal: '图片上传失败，请重试', ...upload }),
  )
  if (!address) throw new ApiException('图片上传失败，未获取到图片地址')
  return address
}
