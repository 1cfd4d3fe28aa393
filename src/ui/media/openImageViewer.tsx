import type { ReactNode } from 'react'
import { router } from '@/core/router'
import { loadOrTell } from '../feedback'
import type { ZoomLimits } from './pinchZoom'

export interface ImageViewerOptions {
  zoom?: ZoomLimits
  background?: string
  /** how "2 / 5" is shown: in a chip at the bottom, as a title, or not at all */
  position?: 'chip' | 'title' | 'none'
  /** Replaces the close button and the position around the picture with this index. */
  frame?: (index: number, close: () => void) => ReactNode
  /** Shown instead of a picture that can't be loaded or has no address. */
  missing?: (index: number) => ReactNode
  /** A single tap closes the viewer. It waits a moment, because a double tap zooms. */
  closesOnTap?: boolean
}

/** The viewer's code is loaded when it is first needed. Further taps meanwhile must not open it twice. */
let isLoading = false

/** Shows pictures in full screen, to swipe through and to zoom. */
export async function openImageViewer(urls: readonly string[], first = 0, options: ImageViewerOptions = {}) {
  if (urls.length === 0 || isLoading) return
  isLoading = true
  const viewer = await loadOrTell(() => import('./ImageViewer'))
  isLoading = false
  if (!viewer) return
  const { ImageViewer } = viewer
  const index = Math.min(urls.length - 1, Math.max(0, first))
  await router.present<void>((overlay) => <ImageViewer overlay={overlay} urls={urls} first={index} {...options} />)
}
