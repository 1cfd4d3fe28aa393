let segmenter: Intl.Segmenter | undefined

/** Created when a text first needs it, because that takes more than a tenth of a second on a slow phone. */
function segment(text: string) {
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' })
  return segmenter.segment(text)
}

/**
 * Characters that are always a single UTF-16 unit and never combine with each other. Most texts only have these and
 * need no segmenting.
 */
const PLAIN = String.raw`\n\x20-\x7e\u2014-\u2026\u3000-\u3029\u4e00-\u9fff\uff00-\uff9d`
const ONE_UNIT_EACH = new RegExp(`^[${PLAIN}]*$`)
/** All other characters, with neighbours that they may combine with. */
const OTHERS = new RegExp(`[${PLAIN}]?(?:[^${PLAIN}]+[${PLAIN}]?)+`, 'g')

/** Splits a text into visible characters: an emoji with all its joiners is one. */
export function graphemes(text: string): string[] {
  if (ONE_UNIT_EACH.test(text)) return text.split('')
  return Array.from(segment(text), (part) => part.segment)
}

/**
 * Called for each key press, in texts of up to 50,000 characters. So it only segments the parts around unusual
 * characters, not the whole text.
 */
export function countGraphemes(text: string): number {
  let count = text.length
  for (const [others] of text.matchAll(OTHERS)) {
    count -= others.length
    for (const _ of segment(others)) count++
  }
  return count
}

/** The first `limit` visible characters. Never cuts one in half. */
export function cutGraphemes(text: string, limit: number): string {
  if (text.length <= limit) return text
  let count = 0
  for (const part of segment(text)) {
    if (count++ >= limit) return text.slice(0, part.index)
  }
  return text
}
