import { parseJson } from '@/core/json'
import { refuse } from './answers'
import { FILE_LIMIT, readLimited, TEXT_LIMIT } from './gate'
import { isJson } from './signature'

export interface SignedBody {
  value: unknown
  /** A form spells numbers and truths as texts. */
  isForm: boolean
  bytes: number
}

/**
 * The only way to what a request brought: nobody's bytes become objects before `checkSigned` has let them pass. That
 * throws when the signature is wrong. Files can be large: `admit` throws when nobody wants them from this sender.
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
  // a signature doesn't cover files, so that nobody has to send one only to be refused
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
