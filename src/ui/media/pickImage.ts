import { pickFiles } from '@/platform/pickFile'
import { WordedError } from '@/platform/wordedError'
import { showToast } from '../feedback'
import { encodePicture, type PictureLimits } from './encodePicture'

export type ImageSource = 'gallery' | 'camera'

/** Lets the user choose a picture; undefined when they cancelled. Fails when the picture can't be read. */
export async function pickImage(source: ImageSource, limits: PictureLimits = {}): Promise<File | undefined> {
  const [file] = await pickFiles({ accept: 'image/*', camera: source === 'camera' })
  return file && shrinkPicture(file, limits)
}

/** Lets the user pick several pictures, and returns them in this order. Rejects if none of them can be read. */
export async function pickImages(limits: PictureLimits = {}): Promise<File[]> {
  const files = await pickFiles({ accept: 'image/*', many: true })
  const pictures: File[] = []
  let failure: unknown
  // one after the other, because ten photos at once would need a gigabyte
  for (const file of files)
    await shrinkPicture(file, limits).then(
      (picture) => pictures.push(picture),
      (error) => {
        failure = error
      },
    )
  if (failure && pictures.length === 0) throw failure
  if (failure) showToast(`有 ${files.length - pictures.length} 张图片打不开，没有加上`, { long: true })
  return pictures
}

/** For pictures that don't come from `pickImage`. */
export async function shrinkPicture(file: File, limits: PictureLimits): Promise<File> {
  // drawing it would only keep the first frame
  if (file.type === 'image/gif') return file
  // without this message, pages would blame the network or the phone's settings
  const picture = await createImageBitmap(file).catch(() => {
    throw new WordedError('打不开这张图片，请换一张')
  })
  try {
    const all = { x: 0, y: 0, width: picture.width, height: picture.height }
    return await encodePicture(picture, all, file.name, limits, file.type === 'image/png' ? file.type : undefined)
  } finally {
    picture.close()
  }
}
