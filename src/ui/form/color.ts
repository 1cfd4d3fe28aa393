/** Hue 0 to 360; the rest 0 to 1. */
export interface HsvColor {
  readonly hue: number
  readonly saturation: number
  readonly brightness: number
  readonly opacity: number
}

/** The format in which colors are stored: alpha, red, green and blue in one 32-bit number. */
export type ArgbColor = number

/**
 * The unsigned shift and the mask give bytes from 0 to 255: 0xff8c7bff becomes 255, 140, 123, 255.
 */
const channels = (color: ArgbColor) => [24, 16, 8, 0].map((shift) => (color >>> shift) & 255) as Channels
type Channels = [alpha: number, red: number, green: number, blue: number]

export function cssColor(color: ArgbColor): string {
  const [alpha, red, green, blue] = channels(color)
  return `rgb(${red} ${green} ${blue} / ${alpha / 255})`
}

export function argbToHsv(color: ArgbColor): HsvColor {
  const [alpha, red, green, blue] = channels(color).map((channel) => channel / 255) as Channels
  const largest = Math.max(red, green, blue)
  const span = largest - Math.min(red, green, blue)
  let sixth = 0
  if (span > 0) {
    // Adding 6 keeps the hue positive when blue exceeds green: 0xffff0080 gives -0.5, then 5.5,
    // about 330 degrees.
    if (largest === red) sixth = ((green - blue) / span + 6) % 6
    else if (largest === green) sixth = (blue - red) / span + 2
    else sixth = (red - green) / span + 4
  }
  // Black has no largest channel to divide by, so its saturation is 0. Grays keep hue 0.
  return { hue: sixth * 60, saturation: largest === 0 ? 0 : span / largest, brightness: largest, opacity: alpha }
}

export function hsvToArgb({ hue, saturation, brightness, opacity }: HsvColor): ArgbColor {
  // The offsets 5, 3 and 1 select red, green and blue. At hue 0 red gets the full brightness and
  // the others lose the saturated part.
  const channel = (offset: number) => {
    const place = (offset + hue / 60) % 6
    return brightness * (1 - saturation * Math.max(0, Math.min(place, 4 - place, 1)))
  }
  const bytes = [opacity, channel(5), channel(3), channel(1)].map((part) => Math.round(part * 255))
  // Multiplies instead of shifting, because a shift would make colors with a high alpha negative.
  return bytes.reduce((sum, byte) => sum * 256 + byte, 0)
}
