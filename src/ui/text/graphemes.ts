let segmenter: Intl.Segmenter | undefined

/** Made when a text first needs it: that alone takes a slow phone more than a tenth of a second. */
function segment(text: string) {
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' })
  return segmenter.segment(text)
}

/** Texts made only of these have one UTF-16 unit for each character, so most counts need no segmenting. */
const ONE_UNIT_EACH = /^[\n\x20-\x7e\u2014-\u2026\u3000-\u3029\u4e00-\u9fff\uff00-\uff9d]*$/

/** The characters as a reader sees them: an emoji with all its joiners is one. */
export function graphemes(text: string): string[] {
  if (ONE_UNIT_EACH.test(text)) return text.split('')
  return Array.from(segment(text), (part) => part.segment)
}

export function countGraphemes(text: string): number {
  if (ONE_UNIT_EACH.test(text)) return text.length
  let count = 0
  for (const _ of segment(text)) count++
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
