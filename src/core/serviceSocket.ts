import { type Session, session } from './session'
import { settings } from './settings'
import { signGetUrl } from './signing'
import { type OpenSocket, openSocket, type Socket, type SocketListener } from './socket'

/** Sockets have their paths at the root of the service's host, even if its requests are below a path. */
function serviceSocketUrl(path: string): URL {
  const { protocol, host } = new URL(settings.apiBaseUrl)
  return new URL(path, `${protocol === 'https:' ? 'wss' : 'ws'}://${host}`)
}

const serviceSocketHeaders = (url: URL, token: string): Record<string, string> => ({
  Authorization: `Bearer ${token}`,
  ...signGetUrl(url),
})

/**
 * Opens a socket of the service, such as a live room's, for the signed-in user; undefined when nobody is signed in.
 * Notices come through `pushSocket`, and calls use `openSocket(url, undefined)`.
 */
export async function openServiceSocket(
  path: string,
  listener: SocketListener,
  user: Session = session,
  open: OpenSocket = openSocket,
): Promise<Socket | undefined> {
  const mine = user.generation()
  const token = (await user.ensureSession()) ? await user.readAccessToken() : undefined
  if (!token || mine !== user.generation()) return undefined
  const url = serviceSocketUrl(path)
  return open(url, serviceSocketHeaders(url, token), listener)
}
