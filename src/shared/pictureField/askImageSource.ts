import type { ImageSource } from '@/ui/media/pickImage'
import { showActionSheet } from '@/ui/sheets'

/**
 * Whether a picture comes from the camera or the gallery; nothing when the user wants neither. A title says for what,
 * where a form has several pictures.
 */
export const askImageSource = (title?: string): Promise<ImageSource | undefined> =>
  showActionSheet<ImageSource>({
    title,
    actions: [
      { label: '拍照', hint: title && '拍摄一张新图片', value: 'camera', icon: 'photo_camera' },
      { label: '从相册选择', hint: title && '选择已有图片', value: 'gallery', icon: 'photo_library' },
    ],
  })
