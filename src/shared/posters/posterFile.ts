import { resolveMediaUrl } from '@/core/media/addresses'
import { savePicture, sharePicture } from '@/platform/share'
import { WordedError } from '@/platform/wordedError'
import { showSnack } from '@/ui/feedback'
import type { Painter, Size } from '@/ui/painters/painter'

/** Four looks, 200 ms apart: what has not come by then is left out. */
const PICTURE_PATIENCE_MS = 800

/** Nothing when the browser can't load it or may not read it. */
export async function loadPicture(address = ''): Promise<HTMLImageElement | undefined> {
  if (!address.trim()) return undefined
  const picture = new Image()
  picture.crossOrigin = 'anonymous'
  picture.src = resolveMediaUrl(address)
  try {
    await picture.decode()
    return picture
  } catch {
    return undefined
  }
}

/** For who waits for a poster: goes on without a picture that doesn't come. */
export const pictureInTime = (loading: Promise<HTMLImageElement | undefined>): Promise<HTMLImageElement | undefined> =>
  Promise.race([loading, new Promise<undefined>((done) => setTimeout(() => done(undefined), PICTURE_PATIENCE_MS))])

const SCALE = 3

/** A painter's picture as a PNG, at three times its size. Names come from outside and must not reach into other folders. */
export async function makePictureFile<Inputs>(
  paint: Painter<Inputs>,
  size: Size,
  inputs: Inputs,
  name: string,
): Promise<File> {
  const canvas = document.createElement('canvas')
  canvas.width = size.width * SCALE
  canvas.height = size.height * SCALE
  const context = canvas.getContext('2d')
  if (!context) throw new WordedError('图片生成失败')
  context.scale(SCALE, SCALE)
  paint(context, size, inputs)
  const image = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'))
  if (!image) throw new WordedError('图片生成失败')
  return new File([image], `${cleanFileName(name)}.png`, { type: 'image/png' })
}

export const cleanFileName = (name: string): string => name.replace(/[^\w-]/g, '')

/** Opens the phone's sheet for sharing; where there is none, or the tap is too long ago for it, the picture is saved. */
export async function shareOrSave(file: File, text: string): Promise<void> {
  const isShared = await sharePicture(file, text).then(
    () => true,
    () => false,
  )
  if (isShared) return
  await savePicture(file, '澜汀')
  showSnack('这里不能直接分享，图片已保存')
}
