import { AUDIO_CACHE, createMediaCache, holdsFile, IMAGE_CACHE, type MediaCacheConfig, VIDEO_CACHE } from './mediaCache'

const TIME_LIMIT = 30_000

/** Keeps files on the device and gives them addresses that a player can read. */
export interface FileCache {
  /** The file's bytes, from the device when they are fresh; nothing when the answer holds none. */
  read(address: string): Promise<Blob | undefined>
  /** Files with an address are held open by the browser, so only the ones asked for last keep theirs. */
  readonly open: Map<string, string>
  readonly mostOpen: number
}

function createFileCache(config: MediaCacheConfig, mostOpen: number): FileCache {
  const cache = createMediaCache(config)
  return {
    open: new Map(),
    mostOpen,
    async read(address) {
      const stored = await cache.find(address)
      const response = stored?.fresh ? stored.response : await cache.load(address)
      return holdsFile(response) ? response.blob() : undefined
    },
  }
}

export const VideoCache = createFileCache(VIDEO_CACHE, 12)
export const AudioCache = createFileCache(AUDIO_CACHE, 40)

/** The address of the file on this device, or nothing when the media has to be streamed from the network instead. */
export async function cachedMediaFile(cache: FileCache, text: string): Promise<string | undefined> {
  const address = text.trim()
  if (!/^https?:/i.test(address) || !URL.canParse(address)) return undefined
  const { open } = cache
  if (!open.has(address)) {
    const timeOut = new Promise<undefined>((resolve) => setTimeout(resolve, TIME_LIMIT))
    const file = await Promise.race([cache.read(address).catch(() => undefined), timeOut])
    if (!file) return undefined
    // somebody else may have opened it meanwhile
    if (!open.has(address)) open.set(address, URL.createObjectURL(file))
  }
  const local = open.get(address) as string
  open.delete(address)
  open.set(address, local)
  for (const [oldest, unused] of open) {
    if (open.size <= cache.mostOpen) break
    open.delete(oldest)
    URL.revokeObjectURL(unused)
  }
  return local
}

/** Empties all media caches. What is playing keeps its file. */
export async function clearMediaCaches() {
  const names = [IMAGE_CACHE, VIDEO_CACHE, AUDIO_CACHE].map((config) => config.name)
  await Promise.all(names.map((name) => globalThis.caches?.delete(name)))
}
