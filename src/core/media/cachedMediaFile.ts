import { AUDIO_CACHE, createMediaCache, IMAGE_CACHE, type MediaCacheConfig, VIDEO_CACHE } from './mediaCache'

/** Gives the address of the file on this device, or nothing when the media has to be streamed instead. */
export type LocalFiles = (address: string) => Promise<string | undefined>

const TIME_LIMIT = 30_000

function createLocalFiles(config: MediaCacheConfig, mostOpen: number): LocalFiles {
  // only pages from a secure origin have a cache
  const cache = globalThis.caches && createMediaCache(config)
  /** Browsers hold a file open for as long as it has an address; the ones asked for last stay. */
  const open = new Map<string, string>()

  async function read(address: string) {
    const stored = await cache.find(address)
    const response = stored?.fresh ? stored.response : await cache.load(address)
    if (!response.ok) return undefined
    const file = await response.blob()
    return open.get(address) ?? URL.createObjectURL(file)
  }

  return async (text) => {
    const address = text.trim()
    if (!cache || !URL.canParse(address) || !/^https?:/i.test(address)) return undefined
    const timeOut = new Promise<undefined>((resolve) => setTimeout(resolve, TIME_LIMIT, undefined))
    const local = open.get(address) ?? (await Promise.race([read(address).catch(() => undefined), timeOut]))
    if (!local) return undefined
    open.delete(address)
    open.set(address, local)
    const [oldest] = open
    if (oldest && open.size > mostOpen) {
      open.delete(oldest[0])
      URL.revokeObjectURL(oldest[1])
    }
    return local
  }
}
