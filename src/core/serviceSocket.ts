import { type Session, session } from './session'
import { settings } from './settings'
import { signGetUrl } from './signing'
import { type OpenSocket, openSocket, type Socket, type SocketListener } from './socket'

/** The service's sockets stand at the root of its host, whatever the path of its requests. */
function serviceSocketUrl(path: string): URL {
  const { protocol, host } = new URL(settings.apiBaseUrl)
  return new URL(path, `${protocol === 'https:' ? 'wss' : 'ws'}://${host}`)
}

const serviceSocketHeaders = (url: URL, token: string): Record<string, string> => ({
  Authorization: `Bearer ${token}`,
  ...signGetUrl(url),
})

/**
 * Opens a socket of the service, such as a live room's, as whoever is signed in; nothing when nobody is. The push socket
 * brings the notices, and a call opens its own with `openSocket(url, undefined)`.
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
