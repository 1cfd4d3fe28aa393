export interface Size {
  readonly width: number
  readonly height: number
}

/**
 * Draws a picture that only depends on its size and inputs. Sizes are in CSS pixels. The canvas is empty at the start,
 * and its state is reset afterwards. Use it with `<Painting>`.
 */
export type Painter<Inputs = undefined> = (canvas: CanvasRenderingContext2D, size: Size, inputs: Inputs) => void

export const TURN = 2 * Math.PI

export const clamp = (value: number, low: number, high: number) => Math.min(Math.max(value, low), high)

/** The remainder, but never negative: what leaves on one side returns on the other. */
export const wrap = (value: number, length: number) => ((value % length) + length) % length

/** A color "#rrggbb" at an opacity, for gradients; plain fills take `globalAlpha`. */
export function withOpacity(color: string, opacity: number) {
  const channels = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16))
  return `rgb(${channels.join(' ')} / ${clamp(opacity, 0, 1)})`
}

export function fillCircle(canvas: CanvasRenderingContext2D, x: number, y: number, radius: number) {
  canvas.beginPath()
  canvas.arc(x, y, radius, 0, TURN)
  canvas.fill()
}
