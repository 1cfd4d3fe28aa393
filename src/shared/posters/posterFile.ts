import { resolveMediaUrl } from '@/core/media/addresses'
import { savePicture, sharePicture } from '@/platform/share'
import { WordedError } from '@/platform/wordedError'
import { showSnack } from '@/ui/feedback'
import type { Painter, Size } from '@/ui/painters/painter'

/** A poster only waits this long for its pictures. */
const PICTURE_PATIENCE_MS = 800

/** Returns undefined if the browser can't load the picture or isn't allowed to read it. */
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

/** Returns undefined if the picture takes too long, so that the user gets a poster without it. */
export const pictureInTime = (loading: Promise<HTMLImageElement | undefined>): Promise<HTMLImageElement | undefined> =>
  Promise.race([loading, new Promise<undefined>((done) => setTimeout(() => done(undefined), PICTURE_PATIENCE_MS))])

const SCALE = 3

/**
 * Paints a PNG at three times its size. `name` may contain other people's text, so characters that could lead to
 * another folder are removed.
 */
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

/**
 * Opens the system's share sheet. If there is none, or if the browser doesn't allow it so long after a tap, the picture
 * is saved instead.
 */
export async function shareOrSave(file: File, text: string): Promise<void> {
  const isShared = await sharePicture(file, text).then(
    () => true,
    () => false,
  )
  if (isShared) return
  await savePicture(file, '澜汀')
  showSnack('这里不能直接分享，图片已保存')
}
