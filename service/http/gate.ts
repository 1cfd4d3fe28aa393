import type { IncomingMessage } from 'node:http'
import { isIP } from 'node:net'
import { hostname } from 'node:os'
import type { HttpBindings } from '@hono/node-server'
import type { MiddlewareHandler } from 'hono'

/** The checks that both servers make first, because anybody in the same network can reach them. */

/** The requested address. Undefined when it is malformed or could be read as an address on another host. */
export function readTarget(url: string | undefined): URL | undefined {
  if (!url || !/^\/(?![/\\])[^#\s]*$/.test(url)) return undefined
  try {
    const target = new URL(url, 'http://localhost')
    decodeURIComponent(target.pathname)
    return target
  } catch {
    return undefined
  }
}

const own = hostname().toLowerCase()

/**
 * Whether a host name belongs to this server. Another website can point its own domain at this machine, and would then
 * be treated like the app. So only IP addresses, this machine's names and the names given at the start are allowed.
 */
export function isKnownHost(host: string | undefined, names: readonly string[] = []): boolean {
  if (!host || !URL.canParse(`http://${host}`)) return false
  const name = new URL(`http://${host}`).hostname
  if (isIP(name.replace(/^\[|\]$/g, ''))) return true
  return ['localhost', own, `${own}.local`, ...names].includes(name)
}

/** The HTTP status for refusing a request, or undefined when it is allowed. */
export function findObjection(request: IncomingMessage, names?: readonly string[]): 400 | 403 | 421 | undefined {
  const { host, origin } = request.headers
  if (!isKnownHost(host, names)) return 421
  if (!readTarget(request.url)) return 400
  // browsers allow every page to open sockets to every server, which must check the origin
  const isForeign = request.headers.upgrade && origin && (!URL.canParse(origin) || new URL(origin).host !== host)
  return isForeign ? 403 : undefined
}

export const gate =
  (names?: readonly string[]): MiddlewareHandler<{ Bindings: HttpBindings }> =>
  async ({ env, text }, next) => {
    const objection = findObjection(env.incoming, names)
    return objection ? text(objection === 400 ? 'malformed address' : 'unknown host', objection) : next()
  }

export const isFromThisMachine = ({ socket }: IncomingMessage): boolean =>
  /^(::ffff:)?127\.|^::1$/.test(socket.remoteAddress ?? '')

/** The largest bodies, in bytes. The longest videos have 12 MB. */
export const TEXT_LIMIT = 4 * 2 ** 20
export const FILE_LIMIT = 64 * 2 ** 20

export class TooLarge extends Error {}

/** Passes on a body and fails when it is larger than the limit. */
export function limitBody(body: ReadableStream<Uint8Array>, limit: number): ReadableStream<Uint8Array> {
  let size = 0
  return body.pipeThrough(
    new TransformStream<Uint8Array, Uint8Array>({
      transform(part, out) {
        size += part.length
        if (size > limit) out.error(new TooLarge(`more than ${limit} bytes`))
        else out.enqueue(part)
      },
    }),
  )
}

export async function readLimited(request: Request, limit: number): Promise<Uint8Array<ArrayBuffer>> {
  if (Number(request.headers.get('content-length')) > limit) throw new TooLarge(`more than ${limit} bytes`)
  if (!request.body) return new Uint8Array()
  return new Uint8Array(await new Response(limitBody(request.body, limit)).arrayBuffer())
}
