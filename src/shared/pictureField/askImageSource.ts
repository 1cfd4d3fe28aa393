import type { ImageSource } from '@/ui/media/pickImage'
import { showActionSheet } from '@/ui/sheets'

/** Whether a picture comes from the camera or the gallery; nothing when the user wants neither. */
export const askImageSource = (): Promise<ImageSource | undefined> =>
  showActionSheet<ImageSource>({
    actions: [
      { label: '拍照', value: 'camera', icon: 'photo_camera' },
      { label: '从相册选择', value: 'gallery', icon: 'photo_library' },
    ],
  })
