import type { ReactNode } from 'react'
import { router } from '@/core/router'
import { loadOrTell } from '../feedback'
import type { ZoomLimits } from './pinchZoom'

export interface ImageViewerOptions {
  zoom?: ZoomLimits
  background?: string
  /** where it says which picture of how many is shown: in a chip at the bottom or as a title */
  position?: 'chip' | 'title' | 'none'
  /** What lies around the picture with this index, in place of the close button and the position. */
  frame?: (index: number, close: () => void) => ReactNode
  /** What stands in place of a picture that can't be shown, or whose address is empty. */
  missing?: (index: number) => ReactNode
  /** A single tap closes it; it waits for a second one, which zooms. */
  closesOnTap?: boolean
}

/** The viewer's code comes with the first picture: more taps meanwhile don't open it again. */
let isLoading = false

/** Shows pictures one at a time over the whole screen, to swipe through and to zoom into. */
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
