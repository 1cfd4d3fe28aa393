import type { IncomingMessage } from 'node:http'
import { isIP } from 'node:net'
import { hostname } from 'node:os'
import type { HttpBindings } from '@hono/node-server'
import type { MiddlewareHandler } from 'hono'

/** What stands at the door of both servers: phones in the same network may come in, and so may everybody else there. */

/** The address that a request asks for; nothing when it is malformed, or could be read as another host's. */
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
 * A foreign page can give a name of its own the address of this machine, and would then pass for the app. So only
 * addresses, this machine's names and the names that were given at start lead here.
 */
export function isKnownHost(host: string | undefined, names: readonly string[] = []): boolean {
  if (!host || !URL.canParse(`http://${host}`)) return false
  const name = new URL(`http://${host}`).hostname
  if (isIP(name.replace(/^\[|\]$/g, ''))) return true
  return ['localhost', own, `${own}.local`, ...names].includes(name)
}

/** Why a request isn't let in: the status to refuse it with. */
export function findObjection(request: IncomingMessage, names?: readonly string[]): 400 | 403 | 421 | undefined {
  const { host, origin } = request.headers
  if (!isKnownHost(host, names)) return 421
  if (!readTarget(request.url)) return 400
  // browsers let any page open sockets anywhere, and leave it to the server to ask whose it is
  const isForeign = request.headers.upgrade && origin && (!URL.canParse(origin) || new URL(origin).host !== host)
  return isForeign ? 403 : undefined
}

export const gate =
  (names?: readonly string[]): MiddlewareHandler<{ Bindings: HttpBindings }> =>
  async ({ env, text }, next) => {
    const objection = findObjection(env.incoming, names)
    return objection ? text(objection === 400 ? 'malformed address' : 'unknown host', objection) : next()
  }

export const isFromHere = ({ socket }: IncomingMessage): boolean =>
  /^(::ffff:)?127\.|^::1$/.test(socket.remoteAddress ?? '')

/** Bytes of a body that is text, and of one that is a file: the longest videos have 12 MB. */
export const TEXT_LIMIT = 4 * 2 ** 20
export const FILE_LIMIT = 64 * 2 ** 20

export class TooLarge extends Error {}

/** Hands on a body up to its limit, and breaks off behind it. */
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
