import { useEffect } from 'react'
import { loadSurely } from '@/core/loadSurely'

/**
 * Brings the handwritten face of `--letter-font` for letters and the titles of stories. Its table of slices is large:
 * the page doesn't wait for it, and each slice comes with the first character that needs it.
 */
export const useLetterFont = () =>
  useEffect(() => {
    void loadSurely(() => import('lxgw-wenkai-lite-webfont/lxgwwenkailite-regular.css'))
  }, [])
