import { session } from '@/core/session'
import { snapshotFiles } from './snapshotFiles'

/** An SVG that contains the HTML of a page. */
export interface PagePicture {
  readonly url: string
  /** Height of the whole page. */
  readonly height: number
  readonly bytes: number
}

const MOST_HEIGHTS = 200
const MOST_BYTES = 24 * 1024 * 1024

const heights = new Map<string, number>()

/** The last measured height of each page, so that it opens at that height. */
export const htmlHeightCache = {
  get: (html: string) => heights.get(html),
  put(html: string, height: number) {
    if (!(height > 0)) return
    heights.delete(html)
    heights.set(html, height)
    for (const [oldest] of heights) if (heights.size > MOST_HEIGHTS) heights.delete(oldest)
  },
}

const pictures = new Map<string, PagePicture>()
let bytesHeld = 0

function forget(key: string) {
  const picture = pictures.get(key)
  if (!picture) return
  pictures.delete(key)
  bytesHeld -= picture.bytes
  URL.revokeObjectURL(picture.url)
}

/** Pictures by `pictureKey`. The most recently used one is the last. */
export const snapshotMemoryCache = {
  has: (key: string) => pictures.has(key),
  take(key: string): PagePicture | undefined {
    const picture = pictures.get(key)
    if (picture) {
      pictures.delete(key)
      pictures.set(key, picture)
    }
    return picture
  },
  put(key: string, svg: string, height: number): PagePicture {
    forget(key)
    const file = new Blob([svg], { type: 'image/svg+xml' })
    const picture = { url: URL.createObjectURL(file), height, bytes: file.size }
    pictures.set(key, picture)
    bytesHeld += picture.bytes
    for (const [oldest] of pictures) if (bytesHeld > MOST_BYTES && pictures.size > 1) forget(oldest)
    return picture
  },
  drop: forget,
}

/** The pages contain chat messages, which the next user must not see. */
session.onUserChange(() => {
  heights.clear()
  for (const [key] of pictures) forget(key)
  void snapshotFiles.clear()
})
