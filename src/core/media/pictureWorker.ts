import '@/platform/olderIphones'
import { isOwnMediaHost } from './addresses'
import { createMediaCache, IMAGE_CACHE } from './mediaCache'

/**
 * A service worker that answers the app's requests for pictures from the cache. All other requests go to the network.
 */
interface LifeEvent extends Event {
  waitUntil(work: Promise<unknown>): void
  /** Lets other requests bypass this worker, in browsers that support it. */
  addRoutes?(rule: { condition: unknown; source: 'network' }): Promise<void>
}

interface FetchEvent extends LifeEvent {
  readonly request: Request
  respondWith(answer: Promise<Response>): void
}

interface WorkerScope {
  readonly location: Location
  readonly clients: { claim(): Promise<void> }
  skipWaiting(): Promise<void>
  addEventListener(type: 'install' | 'activate', listener: (event: LifeEvent) => void): void
  addEventListener(type: 'fetch', listener: (event: FetchEvent) => void): void
}

const scope = globalThis as unknown as WorkerScope
// the page has the settings, and hands the hosts over in this file's address
const hosts = new URL(scope.location.href).searchParams
const settings = { apiBaseUrl: hosts.get('api') ?? '', mediaHosts: hosts.getAll('media') }
const pictures = createMediaCache(IMAGE_CACHE, { isOwn: (address) => isOwnMediaHost(address, settings) })

/** Hosts whose pictures can be shown but not read by scripts: they can't be cached. */
const unreadable = new Set<string>()

async function findPicture({ request, waitUntil }: Pick<FetchEvent, 'request' | 'waitUntil'>): Promise<Response> {
  const { url } = request
  const { host } = new URL(url)
  if (unreadable.has(host)) return fetch(request)
  const stored = await pictures.find(url).catch(() => undefined)
  if (stored) {
    // show the old picture at once, and load the new one for the next time
    if (!stored.fresh) waitUntil(pictures.load(url).catch(() => {}))
    return stored.response
  }
  try {
    return await pictures.load(url)
  } catch {
    const answer = await fetch(request)
    unreadable.add(host)
    return answer
  }
}

scope.addEventListener('install', (event) => {
  const others = ['', 'document', 'script', 'style', 'font', 'audio', 'video', 'iframe', 'manifest']
  const condition = { or: others.map((requestDestination) => ({ requestDestination })) }
  event.addRoutes?.({ condition, source: 'network' }).catch(console.debug)
  event.waitUntil(scope.skipWaiting())
})

scope.addEventListener('activate', (event) => event.waitUntil(scope.clients.claim()))

scope.addEventListener('fetch', (event) => {
  const { request } = event
  // files of the build never change under their name: the browser's own cache is enough for them
  const isBuilt = request.url.startsWith(`${scope.location.origin}/assets/`)
  if (request.method !== 'GET' || request.destination !== 'image' || isBuilt || !request.url.startsWith('http')) return
  event.respondWith(findPicture({ request, waitUntil: (work) => event.waitUntil(work) }))
})
