export interface PictureLimits {
  maxWidth?: number
  maxHeight?: number
  /** of a JPEG, 1 to 100 */
  quality?: number
}

export interface Area {
  x: number
  y: number
  width: number
  height: number
}

/** iPhones draw no canvas of more than 16.7 million pixels, though their cameras take three times as many. */
const MOST_PIXELS = 16_000_000

/** The size in which an area is drawn: never enlarged, and within all limits. */
export function fitWithin({ width, height }: Pick<Area, 'width' | 'height'>, limits: PictureLimits) {
  const { maxWidth = width, maxHeight = height } = limits
  const scale = Math.min(1, maxWidth / width, maxHeight / height, Math.sqrt(MOST_PIXELS / (width * height)))
  return { width: Math.max(1, Math.round(width * scale)), height: Math.max(1, Math.round(height * scale)) }
}

/**
 * Draws a part of a picture into a new file. This removes everything else that the camera has stored in the old file,
 * such as the place where the photo was taken.
 */
export async function encodePicture(
  source: ImageBitmap,
  area: Area,
  name: string,
  limits: PictureLimits,
  type = 'image/jpeg',
) {
  const canvas = document.createElement('canvas')
  Object.assign(canvas, fitWithin(area, limits))
  const context = canvas.getContext('2d')
  if (!context) throw new Error('no room for a picture of this size')
  if (type === 'image/jpeg') {
    context.fillStyle = '#fff'
    context.fillRect(0, 0, canvas.width, canvas.height)
  }
  context.imageSmoothingQuality = 'high'
  context.drawImage(source, area.x, area.y, area.width, area.height, 0, 0, canvas.width, canvas.height)
  const { quality = 90 } = limits
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, type, quality / 100))
  if (!blob) throw new Error('the picture could not be written')
  const ending = type === 'image/png' ? 'png' : 'jpg'
  return new File([blob], `${name.replace(/\.[^.]*$/, '') || 'picture'}.${ending}`, { type })
}
