import { openImageViewer } from '@/ui/media/openImageViewer'

/** Opens the pictures in the image viewer and closes the keyboard. */
export function previewPicture(urls: readonly string[], first = 0) {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  void openImageViewer(urls, first, { zoom: { min: 0.8, max: 4 }, background: 'rgb(0 0 0 / 78%)', closesOnTap: true })
}
