import { openImageViewer } from '@/ui/media/openImageViewer'

/** Shows pictures of the form large; a field that was being written in lets the keyboard go. */
export function previewPicture(urls: readonly string[], first = 0) {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  void openImageViewer(urls, first, { zoom: { min: 0.8, max: 4 }, background: 'rgb(0 0 0 / 78%)', closesOnTap: true })
}
