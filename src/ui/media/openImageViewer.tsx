import { router } from '@/core/router'
import type { ZoomLimits } from './pinchZoom'

export interface ImageViewerOptions {
  zoom?: ZoomLimits
  background?: string
  /** where it says which picture of how many is shown: in a chip at the bottom or as a title */
  position?: 'chip' | 'title' | 'none'
  testId?: string
}

/** Shows pictures one at a time over the whole screen, to swipe through and to zoom into. */
export async function openImageViewer(urls: readonly string[], first = 0, options: ImageViewerOptions = {}) {
  if (urls.length === 0) return
  const { ImageViewer } = await import('./ImageViewer')
  const index = Math.min(urls.length - 1, Math.max(0, first))
  await router.present<void>((overlay) => <ImageViewer overlay={overlay} urls={urls} first={index} {...options} />)
}
