import { isOwnMediaHost } from './addresses'

const SECOND = 1000
const DAY = 24 * 60 * 60 * SECOND

export interface MediaCacheConfig {
  readonly name: string
  /** Entries that weren't used for this long are removed. */
  readonly keptUnused: number
  readonly mostEntries: number
  /**
   * Files on the service's own hosts never change, so they stay fresh for at least this long, whatever the server says.
   */
  readonly freshAtLeast: number
}

export const IMAGE_CACHE: MediaCacheConfig = {
  name: 'tidewellImageCacheV2',
  keptUnused: 60 * DAY,
  mostEntries: 2000,
  freshAtLeast: 14 * DAY,
}
export const VIDEO_CACHE: MediaCacheConfig = {
  name: 'tidewellVideoCacheV2',
  keptUnused: 14 * DAY,
  mostEntries: 20,
  freshAtLeast: 7 * DAY,
}
export const AUDIO_CACHE: MediaCacheConfig = {
  name: 'tidewellAudioCacheV2',
  keptUnused: 30 * DAY,
  mostEntries: 100,
  freshAtLeast: 14 * DAY,
}

export interface StoredMedia {
  response: Response
  fresh: boolean
}

export interface MediaCache {
  find(address: string): Promise<StoredMedia | undefined>
  /** Downloads the file and caches it. An answer without a file is returned but not cached. */
  load(address: string): Promise<Response>
}

interface Tools {
  storage: Pick<CacheStorage, 'open'>
  download(address: string): Promise<Response>
  isOwn(address: string): boolean
  now(): number
}

/** How long the server itself allows to keep a file. */
function readServerFreshness(cacheControl: string | null): number {
  let freshness = 7 * DAY
  for (const part of cacheControl?.toLowerCase().split(',') ?? []) {
    const [, seconds] = /^max-age=(\d+)$/.exec(part.trim()) ?? []
    if (part.trim() === 'no-cache') freshness = 0
    else if (Number(seconds) > 0) freshness = Number(seconds) * SECOND
  }
  return freshness
}

/** A web page instead of a file comes from a network that wants people to sign in first, as in hotels. */
export const holdsFile = (response: Response): boolean =>
  response.ok && !response.headers.get('content-type')?.startsWith('text/html')

const FRESH_UNTIL = 'x-fresh-until'
const USED_AT = 'x-used-at'
const DOWNLOADS_AT_ONCE = 6
const SWEEP_PAUSE = 10 * SECOND

export function createMediaCache(config: MediaCacheConfig, tools: Partial<Tools> = {}): MediaCache {
  const {
    storage = globalThis.caches,
    download = (address) => fetch(address, { credentials: 'omit' }),
    isOwn = isOwnMediaHost,
    now = Date.now,
  } = tools
  const running = new Map<string, Promise<Response>>()
  const waiting: (() => void)[] = []
  let downloads = 0
  let sweptAt = Number.NEGATIVE_INFINITY

  /** The cache lists its entries in the order in which they were put, so putting one again marks it as used. */
  async function keep(address: string, response: Response, freshUntil: number) {
    const headers = new Headers({ [FRESH_UNTIL]: String(freshUntil), [USED_AT]: String(now()) })
    const type = response.headers.get('content-type')
    if (type) headers.set('content-type', type)
    const cache = await storage.open(config.name)
    await cache.put(address, new Response(response.body, { headers }))
  }

  async function sweep() {
    if (now() - sweptAt < SWEEP_PAUSE) return
    sweptAt = now()
    const cache = await storage.open(config.name)
    const entries = await cache.keys()
    let surplus = entries.length - config.mostEntries
    for (const entry of entries) {
      const usedAt = Number((await cache.match(entry))?.headers.get(USED_AT))
      if (surplus <= 0 && now() - usedAt <= config.keptUnused) return
      await cache.delete(entry)
      surplus--
    }
  }

  async function takeTurn() {
    if (downloads >= DOWNLOADS_AT_ONCE) await new Promise<void>((resolve) => waiting.push(resolve))
    else downloads++
  }

  function endTurn() {
    const next = waiting.shift()
    if (next) next()
    else downloads--
  }

  async function start(address: string): Promise<Response> {
    await takeTurn()
    const finish = () => {
      running.delete(address)
      endTurn()
    }
    try {
      const response = await download(address)
      if (!holdsFile(response)) {
        finish()
        return response
      }
      const least = isOwn(address) ? config.freshAtLeast : 0
      const freshness = Math.max(least, readServerFreshness(response.headers.get('cache-control')))
      // when the disk is full, the file is shown all the same, only not cached
      keep(address, response.clone(), now() + freshness)
        .then(sweep)
        .catch(console.debug)
        .finally(finish)
      return response
    } catch (error) {
      finish()
      throw error
    }
  }

  return {
    async find(address) {
      const cache = await storage.open(config.name)
      const response = await cache.match(address)
      if (!response) return undefined
      const unused = now() - Number(response.headers.get(USED_AT))
      const freshUntil = Number(response.headers.get(FRESH_UNTIL))
      if (unused > config.keptUnused) return undefined
      // updated once a day: that is precise enough
      if (unused > DAY) keep(address, response.clone(), freshUntil).catch(console.debug)
      return { response, fresh: now() < freshUntil }
    },
    async load(address) {
      const run = running.get(address) ?? start(address)
      running.set(address, run)
      return (await run).clone()
    },
  }
}
