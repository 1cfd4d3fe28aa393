import { parseJson } from '@/core/json'
import { refuse } from './answers'
import { FILE_LIMIT, readLimited, TEXT_LIMIT } from './gate'
import { isJson } from './signature'

export interface SignedBody {
  value: unknown
  /** In forms, numbers and booleans are texts. */
  isForm: boolean
  bytes: number
}

/**
 * Reads the body of a request. It is only parsed after `checkSigned`, which throws when the signature is wrong. Files
 * can be large, so `admit` is called before they are read, and throws when this sender may not send one.
 */
export async function readSignedBody(
  request: Request,
  checkSigned: (body: Uint8Array) => void,
  admit: () => void,
): Promise<SignedBody> {
  const contentType = request.headers.get('content-type') ?? ''
  if (isJson(contentType)) {
    const body = await readLimited(request, TEXT_LIMIT)
    checkSigned(body)
    return { value: body.length > 0 ? parseText(body) : undefined, isForm: false, bytes: body.length }
  }
  // files aren't signed, so they needn't be read to refuse a request
  checkSigned(new Uint8Array())
  if (!request.body) return { value: undefined, isForm: false, bytes: 0 }
  admit()
  if (!/^multipart\/form-data/i.test(contentType)) throw refuseFormat(415, 'the body is neither JSON nor a form')
  const body = await readLimited(request, FILE_LIMIT)
  const form = await new Response(body, { headers: { 'content-type': contentType } }).formData().catch(() => {
    throw refuseFormat(400, 'the body is no form')
  })
  return { value: Object.fromEntries(form), isForm: true, bytes: body.length }
}

const refuseFormat = (status: number, wrong: string) => refuse(status, '请求格式错误', { status, wrong })

function parseText(body: Uint8Array): unknown {
  try {
    return parseJson(new TextDecoder().decode(body))
  } catch {
    throw refuseFormat(400, 'the body is no JSON')
  }
}
