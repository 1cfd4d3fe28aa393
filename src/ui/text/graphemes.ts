let segmenter: Intl.Segmenter | undefined

/** Made when a text first needs it: that alone takes a slow phone more than a tenth of a second. */
function segment(text: string) {
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' })
  return segmenter.segment(text)
}

/** Each of these is one UTF-16 unit and joins no other of them, so most texts need no segmenting. */
const PLAIN = String.raw`\n\x20-\x7e\u2014-\u2026\u3000-\u3029\u4e00-\u9fff\uff00-\uff9d`
const ONE_UNIT_EACH = new RegExp(`^[${PLAIN}]*$`)
/** Everything else, with the neighbours that it may join. */
const OTHERS = new RegExp(`[${PLAIN}]?(?:[^${PLAIN}]+[${PLAIN}]?)+`, 'g')

/** The characters as a reader sees them: an emoji with all its joiners is one. */
export function graphemes(text: string): string[] {
  if (ONE_UNIT_EACH.test(text)) return text.split('')
  return Array.from(segment(text), (part) => part.segment)
}

/** Runs at each key in texts of up to 50,000 characters: segmenting all of one for a single emoji would be felt. */
export function countGraphemes(text: string): number {
  let count = text.length
  for (const [others] of text.matchAll(OTHERS)) {
    count -= others.length
    for (const _ of segment(others)) count++
  }
  return count
}

/** The first `limit` characters, never a half one. */
export function cutGraphemes(text: string, limit: number): string {
  if (text.length <= limit) return text
  let count = 0
  for (const part of segment(text)) {
    if (count++ >= limit) return text.slice(0, part.index)
  }
  return text
}
