import type { ImageSource } from '@/ui/media/pickImage'
import { showActionSheet } from '@/ui/sheets'

/** Asks whether to use the camera or the gallery. Returns undefined if the user cancels. */
export const askImageSource = (): Promise<ImageSource | undefined> =>
  showActionSheet<ImageSource>({
    actions: [
      { label: '拍照', value: 'camera', icon: 'photo_camera' },
      { label: '从相册选择', value: 'gallery', icon: 'photo_library' },
    ],
  })
