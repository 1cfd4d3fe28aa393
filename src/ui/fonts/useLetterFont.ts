import { useEffect } from 'react'
import { loadSurely } from '@/core/loadSurely'

/** As far as the browser tells. */
interface Connection {
  readonly saveData?: boolean
  readonly effectiveType?: string
}

/** A page takes up to half a megabyte of characters: on a slow or dear connection its pictures go first. */
function isConnectionPoor(): boolean {
  const { connection } = navigator as { connection?: Connection }
  return connection?.saveData === true || /2g|3g/.test(connection?.effectiveType ?? '')
}

/** A page comes in first, with what people came for. */
const AFTER_COMING_IN = 600

/**
 * Brings the handwritten face of `--letter-font` for letters and the titles of stories. Its table of slices is large:
 * the page doesn't wait for it, and each slice comes with the first character that needs it.
 */
export const useLetterFont = () =>
  useEffect(() => {
    if (isConnectionPoor()) return
    const load = () => import('lxgw-wenkai-lite-webfont/lxgwwenkailite-regular.css')
    const timer = setTimeout(() => void loadSurely(load), AFTER_COMING_IN)
    return () => clearTimeout(timer)
  }, [])
