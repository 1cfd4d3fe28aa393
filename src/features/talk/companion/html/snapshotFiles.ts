import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { PAGE_PICTURES } from '@/shared/frames/pagePictures'

/**
 * A stored picture of a page, so that a chat can show it at once after a restart. The file's name contains everything
 * that is needed before the file is read: the hash of `pictureKey`, the page's height and the file's size.
 */
export interface SnapshotFile {
  readonly key: string
  readonly height: number
  readonly bytes: number
}

const MOST_BYTES = 64 * 1024 * 1024
const NAME = /\/([0-9a-f]{32})_(\d+)_(\d+)\.svg$/

export function parseSnapshotFileName(address: string): SnapshotFile | undefined {
  const [, key, height, bytes] = NAME.exec(address) ?? []
  return key ? { key, height: Number(height) / 10, bytes: Number(bytes) } : undefined
}

const addressOf = ({ key, height, bytes }: SnapshotFile) =>
  `/${PAGE_PICTURES}/${key}_${Math.round(height * 10)}_${bytes}.svg`

export const hashText = (description: string) => bytesToHex(sha256(utf8ToBytes(`v1|${description}`))).slice(0, 32)

export interface SnapshotFiles {
  /** Finds a picture without reading it. */
  find(description: string): SnapshotFile | undefined
  read(file: SnapshotFile): Promise<string | undefined>
  write(description: string, svg: string, height: number): Promise<void>
  clear(): Promise<void>
}

/** `storage` is undefined on pages without TLS. Then nothing is stored. */
export function openSnapshotFiles(storage: Pick<CacheStorage, 'open' | 'delete'> | undefined): SnapshotFiles {
  /**
   * The most recently used file is the last, as in the storage, which lists files in the order in which they were
   * written.
   */
  let index = new Map<string, SnapshotFile>()
  const folder = () => storage?.open(PAGE_PICTURES)

  const forget = async (file: SnapshotFile) => {
    index.delete(file.key)
    await (await folder())?.delete(addressOf(file))
  }
  const trim = async () => {
    let total = [...index.values()].reduce((sum, { bytes }) => sum + bytes, 0)
    for (const file of [...index.values()]) {
      if (total <= MOST_BYTES) return
      total -= file.bytes
      await forget(file)
    }
  }
  const put = async (file: SnapshotFile, svg: Blob) => {
    await (await folder())?.put(addressOf(file), new Response(svg))
    index.delete(file.key)
    index.set(file.key, file)
  }

  const initSnapshotDiskCache = async () => {
    const store = await folder()
    for (const { url } of (await store?.keys()) ?? []) {
      const file = parseSnapshotFileName(url)
      if (file) index.set(file.key, file)
      else await store?.delete(url)
    }
    await trim()
  }
  const isReady = initSnapshotDiskCache().catch((error) => console.debug('快照磁盘缓存初始化失败：', error))

  return {
    find: (description) => (index.size > 0 ? index.get(hashText(description)) : undefined),
    async read(file) {
      try {
        const svg = await (await (await folder())?.match(addressOf(file)))?.blob()
        if (!svg?.size) throw new Error('the file is gone')
        void put(file, svg).catch(() => {})
        return await svg.text()
      } catch (error) {
        console.debug('快照读取失败，退回实时渲染：', error)
        await forget(file).catch(() => {})
        return undefined
      }
    },
    async write(description, svg, height) {
      if (!storage) return
      try {
        await isReady
        const picture = new Blob([svg], { type: 'image/svg+xml' })
        const file = { key: hashText(description), height, bytes: picture.size }
        if (index.has(file.key)) return
        await put(file, picture)
        await trim()
      } catch (error) {
        console.debug('快照写盘失败：', error)
      }
    },
    async clear() {
      index = new Map()
      await storage?.delete(PAGE_PICTURES)
    },
  }
}

export const snapshotFiles = openSnapshotFiles(globalThis.caches)
