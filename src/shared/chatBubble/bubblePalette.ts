import type { ArgbColor } from '@/ui/form/color'

/** The part of a skin of the bubble store that bubbles need. */
export interface BubbleSkin {
  readonly styleKey: string
  /** The sticker at the bubble's corner: a picture of the app (`assetKey`), or else one of the service (`imageUrl`). */
  readonly assetKey: string
  readonly imageUrl: string
}

export interface BubblePalette {
  readonly bubble: ArgbColor
  readonly text: ArgbColor
  readonly border: ArgbColor
  readonly shadow: ArgbColor
}

type Sides = readonly [mine: number, theirs: number]

/** RGB colors without opacity. In a pair, the first one is for the user's own messages. */
interface SkinColors {
  readonly bubble: Sides
  readonly text: number | Sides
  readonly border: number | Sides
  readonly shadow: number
  readonly shadowOpacity: number
}

const skin = (
  bubble: Sides,
  text: number | Sides,
  border: number | Sides,
  shadow: number,
  shadowOpacity = 0.2,
): SkinColors => ({ bubble, text, border, shadow, shadowOpacity })

const SKINS: Readonly<Record<string, SkinColors>> = {
  mint_mochi: skin([0xb9edd8, 0xe5f8f0], 0x173b33, 0x80cdb5, 0x48a88c),
  peach_bunny: skin([0xffc5d5, 0xffe8ee], 0x572d3b, 0xe99cb4, 0xd7668a),
  blueberry_starlight: skin([0x4b438f, 0x29294d], 0xf7f4ff, 0x7771bc, 0x302b75, 0.33),
  sakura_milk: skin([0xf9c4d1, 0xffedf2], 0x53313c, 0xe9a8ba, 0xd37691),
  cyber_candy: skin([0x54d5df, 0x163746], [0x102e36, 0xf0fdff], 0x42c9e7, 0x4bd5ee, 0.33),
  sleepy_cloud: skin([0xc8dcf7, 0xf0f6ff], 0x33465e, 0xa7c4e8, 0x4e78a5),
  lemon_bear: skin([0xffd96a, 0xfff4c8], 0x59451d, 0xe7bd46, 0xc89529),
  moon_cat: skin([0x565c91, 0x242941], 0xf8f5ff, 0x7b82b5, 0x303872, 0.33),
  matcha_panda: skin([0xb7d58b, 0xedf5df], 0x304326, 0x91b465, 0x5d833d),
  ocean_jelly: skin([0x70d6e0, 0xddf8f7], 0x174653, 0x55bccb, 0x45a8bc),
  strawberry_letter: skin([0xff9fb6, 0xffe3ea], 0x5b2938, 0xe77d9b, 0xcc5577),
  clean_ink: skin([0x6759d8, 0x252533], 0xf8f7ff, [0x8c80eb, 0x444454], 0x201d55, 0.27),
}

const withOpacity = (color: ArgbColor, opacity: number): ArgbColor =>
  Math.round(opacity * 255) * 2 ** 24 + (color & 0xffffff)

const opacityOf = (color: ArgbColor) => (color >>> 24) / 255

/** A more transparent bubble would make its text hard to read. */
export const ensureOpacity80 = (color: ArgbColor): ArgbColor =>
  opacityOf(color) < 0.8 ? withOpacity(color, 0.8) : color

const channelsOf = (color: ArgbColor) => [16, 8, 0].map((shift) => (color >>> shift) & 255)

/** The relative luminance of a color, from 0 to 1. */
export function luminanceOf(color: ArgbColor): number {
  const [red = 0, green = 0, blue = 0] = channelsOf(color).map((channel) => {
    const share = channel / 255
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

function contrastRatio(one: ArgbColor, other: ArgbColor): number {
  const [dark, light] = [luminanceOf(one), luminanceOf(other)].sort((a, b) => a - b) as [number, number]
  return (light + 0.05) / (dark + 0.05)
}

/** The color as it appears over an opaque grey, whose channels all have the value `ground`. */
function layOver(color: ArgbColor, ground: number): ArgbColor {
  const opacity = opacityOf(color)
  return channelsOf(color).reduce((sum, channel) => {
    return sum * 256 + Math.round(channel * opacity + ground * (1 - opacity))
  }, 255)
}

const WHITE = 0xffffffff
const INK = 0xff1b1626

/** Keeps the text color if it is readable over any background. Otherwise returns dark ink if that is more readable. */
function readableTextColor(bubble: ArgbColor, text: ArgbColor): ArgbColor {
  const worstOf = (color: ArgbColor) =>
    Math.min(...[255, 0].map((ground) => contrastRatio(color, layOver(bubble, ground))))
  const worst = worstOf(text)
  return worst < 3 && worstOf(INK) > worst ? INK : text
}

export const skinKeyOf = (skin: BubbleSkin | undefined): string =>
  (skin?.styleKey ?? '').trim().toLowerCase().replaceAll('-', '_')

/** The picture around a skin's bubble. Undefined if the skin has none. */
export const framePathOf = (skinKey: string): string | undefined =>
  Object.hasOwn(SKINS, skinKey) ? `assets/images/chat_bubbles/${skinKey.replaceAll('_', '-')}-frame.png` : undefined

export interface BubbleColors {
  readonly skin?: BubbleSkin
  /** Whether this is the user's own message. */
  readonly mine: boolean
  /** Makes sure that the text is readable. Like the two colors below, this has no effect on bubbles with a skin. */
  readonly readable?: boolean
  readonly bubbleColor?: ArgbColor
  readonly textColor?: ArgbColor
}

const MOST_KNOWN = 50
const known = new Map<string, BubblePalette>()

/** Cached, because each message needs its palette whenever it is rendered, and there are only a few. */
export function bubblePaletteFor(colors: BubbleColors): BubblePalette {
  const key = [skinKeyOf(colors.skin), colors.mine, colors.readable, colors.bubbleColor, colors.textColor].join()
  const palette = known.get(key) ?? mixPalette(colors)
  if (known.size >= MOST_KNOWN) known.clear()
  known.set(key, palette)
  return palette
}

function mixPalette({ skin, mine, readable, bubbleColor, textColor }: BubbleColors): BubblePalette {
  const key = skinKeyOf(skin)
  const colors = Object.hasOwn(SKINS, key) ? SKINS[key] : undefined
  if (colors) {
    const pick = (color: number | Sides) => withOpacity(typeof color === 'number' ? color : color[mine ? 0 : 1], 1)
    return {
      bubble: pick(colors.bubble),
      text: pick(colors.text),
      border: pick(colors.border),
      shadow: withOpacity(colors.shadow, colors.shadowOpacity),
    }
  }
  const chosen = bubbleColor ?? (mine ? 0xff6759d8 : 0xff252533)
  const bubble = readable ? ensureOpacity80(chosen) : chosen
  const text = textColor ?? WHITE
  return {
    bubble,
    text: readable ? readableTextColor(bubble, text) : text,
    border: withOpacity(WHITE, 0.14),
    shadow: withOpacity(bubble, 0.24),
  }
}
