/*
 * Canvas helpers for posters: one fits a picture into a box, the other draws a badge with a star
 * and a text. The star's path is taken from the raw SVG once, when the module loads. The badge
 * restores the canvas state afterwards, while the picture helper leaves its smoothing quality set.
 */
import star from '@material-design-icons/svg/round/auto_awesome.svg?raw'

export const POSTER_FONT =
  "system-ui, -apple-system, 'PingFang SC', 'HarmonyOS Sans SC', 'MiSans', 'Noto Sans SC', sans-serif"

/**
 * The leading space keeps attributes that merely end in d, such as `id`, from matching. Without a
 * match, the badge has no star.
 */
const STAR = / d="([^"]+)"/.exec(star)?.[1]

interface Box {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
}

/** Draws the picture so that it covers the whole box. Parts that don't fit are cut off. */
export function drawCovering(
  canvas: CanvasRenderingContext2D,
  picture: HTMLImageElement,
  { left, top, width, height }: Box,
) {
  const { naturalWidth, naturalHeight } = picture
  // The larger ratio fills both sides: for a 400 by 200 picture in a 100 by 100 box it is 0.5, so
  // the middle 200 by 200 part is drawn.
  const scale = Math.max(width / naturalWidth, height / naturalHeight)
  const [partWidth, partHeight] = [width / scale, height / scale]
  canvas.imageSmoothingQuality = 'high'
  canvas.drawImage(
    picture,
    (naturalWidth - partWidth) / 2,
    (naturalHeight - partHeight) / 2,
    partWidth,
    partHeight,
    left,
    top,
    width,
    height,
  )
}

interface AiBadgeLook {
  readonly ground: string
  readonly outline: string
  readonly round: number
}

/** Draws the label "AI生成", which is required on every picture that leaves the app. `right` and `top` are its corner. */
export function drawAiBadge(
  canvas: CanvasRenderingContext2D,
  right: number,
  top: number,
  size: number,
  { ground, outline, round }: AiBadgeLook = {
    ground: 'rgb(0 0 0 / 70%)',
    outline: 'rgb(255 255 255 / 40%)',
    round: 0.6,
  },
) {
  canvas.save()
  canvas.font = `600 ${size}px ${POSTER_FONT}`
  // The font must be set before measuring. The text starts 2.18 sizes from the left, which leaves
  // 0.82 on its right.
  const width = canvas.measureText('AI生成').width + size * 3
  const height = size * 2
  const left = right - width
  canvas.beginPath()
  canvas.roundRect(left, top, width, height, size * round)
  canvas.fillStyle = ground
  canvas.fill()
  canvas.strokeStyle = outline
  canvas.lineWidth = 0.6
  canvas.stroke()
  canvas.fillStyle = '#fff'
  canvas.textAlign = 'left'
  canvas.textBaseline = 'middle'
  canvas.fillText('AI生成', left + size * 2.18, top + height / 2 + 0.5)
  canvas.translate(left + size * 0.8, top + height / 2 - size * 0.55)
  canvas.scale(size / 22, size / 22)
  if (STAR) canvas.fill(new Path2D(STAR))
  canvas.restore()
}
