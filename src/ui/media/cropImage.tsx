import { router } from '@/core/router'
import { loadOrTell } from '../feedback'
import { type Area, encodePicture, type PictureLimits } from './encodePicture'

/** Width divided by height, or that of the picture. */
export type CropRatio = number | 'own'

export interface CropOptions extends PictureLimits {
  title: string
  /** The allowed ratios. If there are several, the user chooses, starting with the first. */
  ratios: readonly [CropRatio, ...CropRatio[]]
  /** shows a round frame, although the file is square */
  round?: boolean
}

/** Lets the user crop a picture and returns it as a JPEG; undefined when they cancelled. */
export async function cropImage(file: Blob & { name?: string }, options: CropOptions): Promise<File | undefined> {
  // this also fails early if the picture can't be read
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
