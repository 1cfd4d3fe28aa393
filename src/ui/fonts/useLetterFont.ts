import { useEffect } from 'react'
import { loadWithRetries } from '@/core/loadWithRetries'

/** Not every browser has these. */
interface Connection {
  readonly saveData?: boolean
  readonly effectiveType?: string
}

/**
 * The characters of a page take up to half a megabyte. On a slow or metered connection its pictures are more important.
 */
function isConnectionPoor(): boolean {
  const { connection } = navigator as { connection?: Connection }
  return connection?.saveData === true || /2g|3g/.test(connection?.effectiveType ?? '')
}

/** Waits until the page has opened and loaded its content. */
const AFTER_COMING_IN = 600

/**
 * Loads the handwritten font of `--letter-font`, for letters and the titles of stories. It consists of many files: the
 * page doesn't wait for them, and each file is loaded with the first character that needs it.
 */
export const useLetterFont = () =>
  useEffect(() => {
    if (isConnectionPoor()) return
    const load = () => import('lxgw-wenkai-lite-webfont/lxgwwenkailite-regular.css')
    const timer = setTimeout(() => void loadWithRetries(load), AFTER_COMING_IN)
    return () => clearTimeout(timer)
  }, [])
