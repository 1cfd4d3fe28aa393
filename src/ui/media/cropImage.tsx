import { router } from '@/core/router'
import { loadOrTell } from '../feedback'
import { type Area, encodePicture, type PictureLimits } from './encodePicture'

/** width by height, or the picture's own */
export type CropRatio = number | 'own'

export interface CropOptions extends PictureLimits {
  title: string
  /** One is fixed; of several the user chooses, beginning with the first. */
  ratios: readonly [CropRatio, ...CropRatio[]]
  /** shows a round frame; the file stays square */
  round?: boolean
}

/** Lets the user choose a part of a picture and gives it as a JPEG; nothing when it was given up. */
export async function cropImage(file: Blob & { name?: string }, options: CropOptions): Promise<File | undefined> {
  // also finds out, before anything is shown, whether the picture can be read
  const [picture, code] = await Promise.all([createImageBitmap(file), loadOrTell(() => import('./ImageCropper'))])
  const address = URL.createObjectURL(file)
  try {
    if (!code) return undefined
    const area = await router.present<Area>((overlay) => (
      <code.ImageCropper overlay={overlay} address={address} ownRatio={picture.width / picture.height} {...options} />
    ))
    return area && (await encodePicture(picture, area, file.name ?? '', options))
  } finally {
    picture.close()
    URL.revokeObjectURL(address)
  }
}
