/*
 * Paints the background in four layers: an opaque green gradient, a repeated tile of noise, a
 * darkening towards the edge and a weak light. The first layer covers everything, so it has to
 * come first, and the others let it shine through. The tile is made at the first painting and kept
 * in the module for later ones.
 */
import type { Painter, Size } from '@/ui/painters/painter'
import { seededRandom } from '@/ui/painters/seededRandom'

const GRAIN_SIDE = 64
const GRAIN_SEED = 20_260_903

/** Returns a tile of fine noise, which always looks the same. */
function makeGrain(): HTMLCanvasElement {
  const tile = document.createElement('canvas')
  tile.width = tile.height = GRAIN_SIDE
  const canvas = tile.getContext('2d')
  const pixels = canvas?.createImageData(GRAIN_SIDE, GRAIN_SIDE)
  // Without a 2D context the tile stays transparent, and the felt is painted without visible
  // grain.
  if (!canvas || !pixels) return tile
  const random = seededRandom(GRAIN_SEED)
  pixels.data.fill(255)
  // Every fourth byte is the alpha of a pixel. All pixels stay white and differ only in their
  // alpha, from 0 to 45.
  for (let alpha = 3; alpha < pixels.data.length; alpha += 4) pixels.data[alpha] = Math.floor(random() * 46)
  canvas.putImageData(pixels, 0, 0)
  return tile
}

let grain: HTMLCanvasElement | undefined

function fillGlow(
  canvas: CanvasRenderingContext2D,
  { width, height }: Size,
  [x, y, radius]: readonly [number, number, number],
  stops: readonly (readonly [at: number, color: string])[],
) {
  const glow = canvas.createRadialGradient(x, y, 0, x, y, radius)
  for (const [at, color] of stops) glow.addColorStop(at, color)
  canvas.fillStyle = glow
  // Fills the whole canvas, because a gradient continues with its last color beyond the radius.
  canvas.fillRect(0, 0, width, height)
}

/** The green felt of a card table: grain, a dark rim, and a lamp above the middle. */
export const CardTablePainter: Painter = (canvas, size) => {
  const { width, height } = size
  fillGlow(
    canvas,
    size,
    [width / 2, 0.38 * height, 0.78 * height],
    [
      [0, '#1b4032'],
      [1, '#0a1912'],
    ],
  )
  grain ??= makeGrain()
  // Without saving and restoring, the blend mode and the low alpha would also apply to the two
  // gradients below.
  canvas.save()
  canvas.globalCompositeOperation = 'overlay'
  canvas.globalAlpha = 0.05
  canvas.fillStyle = canvas.createPattern(grain, 'repeat') ?? 'transparent'
  canvas.fillRect(0, 0, width, height)
  canvas.restore()
  // Stays clear up to 55% of the radius. At a width of 400 the radius is 340, so the darkening
  // starts 187 pixels from the middle.
  fillGlow(
    canvas,
    size,
    [width / 2, height / 2, 0.85 * width],
    [
      [0.55, 'rgb(0 0 0 / 0%)'],
      [1, 'rgb(0 0 0 / 42%)'],
    ],
  )
  fillGlow(
    canvas,
    size,
    [width / 2, 0.42 * height, 0.34 * width + 40],
    [
      [0, 'rgb(255 255 255 / 2.8%)'],
      [0.55, 'rgb(255 255 255 / 2%)'],
      [1, 'rgb(255 255 255 / 0%)'],
    ],
  )
}
