import { type RefObject, useEffect, useReducer } from 'react'
import { clamp, type Size } from '@/ui/painters/painter'

/** The width of the sample in pixels. A few dozen are enough to measure the brightness. */
const SAMPLE_WIDTH = 32

const toLinear = (channel: number) => (channel <= 0.03928 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4)

/**
 * Returns how bright a picture is at the top of the screen that it covers, from 0 to 1: the average relative luminance
 * of its pixels on black.
 */
export function measureTopBrightness(
  { data, width, height }: Pick<ImageData, 'data' | 'width' | 'height'>,
  screen: Size,
  stripHeight: number,
): number | undefined {
  if (width < 1 || height < 1 || screen.width <= 0 || screen.height <= 0) return undefined
  const scale = Math.max(screen.width / width, screen.height / height)
  const [visibleWidth, visibleHeight] = [screen.width / scale, screen.height / scale]
  const left = clamp(Math.floor((width - visibleWidth) / 2), 0, width - 1)
  const right = clamp(Math.ceil((width + visibleWidth) / 2), left + 1, width)
  const top = clamp(Math.floor((height - visibleHeight) / 2), 0, height - 1)
  const bottom = clamp(Math.ceil(top + Math.max(stripHeight / scale, 1)), top + 1, height)
  let sum = 0
  for (let row = top; row < bottom; row++)
    for (let column = left; column < right; column++) {
      const at = (width * row + column) * 4
      const [red = 0, green = 0, blue = 0, alpha = 0] = data.subarray(at, at + 4)
      const channel = (value: number) => toLinear(Math.round((value * alpha) / 255) / 255)
      sum += 0.2126 * channel(red) + 0.7152 * channel(green) + 0.0722 * channel(blue)
    }
  return sum / ((bottom - top) * (right - left))
}

const known = new Map<string, number | undefined>()

/** Measures each picture only once. The result is undefined if the picture can't be read. */
async function sampleTopBrightness(address: string, screen: Size, stripHeight: number) {
  if (!known.has(address)) known.set(address, await sample(address, screen, stripHeight).catch(() => undefined))
}

async function sample(address: string, screen: Size, stripHeight: number): Promise<number | undefined> {
  const photo = Object.assign(new Image(), { src: address })
  await photo.decode()
  const height = Math.max(Math.round((SAMPLE_WIDTH * photo.naturalHeight) / photo.naturalWidth), 1)
  const canvas = Object.assign(document.createElement('canvas'), { width: SAMPLE_WIDTH, height })
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) return undefined
  context.drawImage(photo, 0, 0, SAMPLE_WIDTH, height)
  return measureTopBrightness(context.getImageData(0, 0, SAMPLE_WIDTH, height), screen, stripHeight)
}

/** The height of the phone's status bar and the desktop's first row, in pixels. */
const STRIP = 60
/** From this brightness on, white text is hard to read. */
const BRIGHT = 0.3

/** At night `--desktop-veil` darkens the picture. */
const NIGHT_SHARE = 0.78

interface Backdrop {
  /** the element that the picture covers, which can be smaller than the window */
  readonly screen: RefObject<HTMLElement | null>
  readonly address: string | undefined
  readonly isNight: boolean
}

/** Returns true if text at the top of the screen must be dark to be readable on this picture. */
export function useIsBrightOnTop({ screen, address, isNight }: Backdrop): boolean {
  const [, drawAgain] = useReducer((times: number) => times + 1, 0)
  useEffect(() => {
    if (!address || !screen.current) return
    let isWanted = true
    const { clientWidth: width, clientHeight: height } = screen.current
    void sampleTopBrightness(address, { width, height }, STRIP).then(() => isWanted && drawAgain())
    return () => {
      isWanted = false
    }
  }, [screen, address])
  const brightness = (address && known.get(address)) || 0
  return brightness * (isNight ? NIGHT_SHARE : 1) >= BRIGHT
}
