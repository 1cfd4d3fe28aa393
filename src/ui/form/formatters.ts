import { countGraphemes, graphemes } from '@/ui/text/graphemes'

/** A text field's text and the position of the caret. */
export interface EditValue {
  readonly text: string
  readonly caret: number
}

/**
 * Corrects the text of a field after the user has typed, pasted or deleted something. `stored` is the text that the
 * field had at first: if it is longer than the limit, the user may write up to its length.
 */
export interface TextInputFormatter {
  formatEdit(before: EditValue, after: EditValue, stored: string): EditValue
  /** What to tell the user if this text is too long to be pasted as a whole. */
  explainCut?(pasted: string): string | false
}

const endAt = (text: string): EditValue => ({ text, caret: text.length })

/** Shortens the inserted text to fit the limit, so that the text after the caret stays. */
function shortenInsertion(
  before: EditValue,
  after: EditValue,
  limit: number,
  split: (text: string) => string[],
): EditValue {
  const tail = after.text.slice(after.caret)
  if (!before.text.endsWith(tail)) return endAt(split(after.text).slice(0, limit).join(''))
  const headLimit = Math.min(after.caret, before.text.length - tail.length)
  let start = 0
  while (start < headLimit && before.text[start] === after.text[start]) start++
  const head = after.text.slice(0, start)
  const room = limit - split(head + tail).length
  const inserted = split(after.text.slice(start, after.caret)).slice(0, Math.max(0, room)).join('')
  return { text: head + inserted + tail, caret: start + inserted.length }
}

/** At most `max` visible characters: an emoji is one. */
export class GraphemeLimitFormatter implements TextInputFormatter {
  constructor(readonly max: number) {}

  formatEdit(before: EditValue, after: EditValue, stored: string): EditValue {
    if (after.text.length <= this.max || countGraphemes(after.text) <= this.max) return after
    const limit = Math.max(this.max, countGraphemes(stored))
    return countGraphemes(after.text) <= limit ? after : shortenInsertion(before, after, limit, graphemes)
  }

  explainCut = (pasted: string) => countGraphemes(pasted) > this.max && `最多 ${this.max} 字，超出的部分没有粘贴进来`
}

/** At most 250 code points, as the service counts them in introductions. */
export class RuneLimitFormatter implements TextInputFormatter {
  formatEdit(before: EditValue, after: EditValue, stored: string): EditValue {
    const limit = Math.max(250, Array.from(stored).length)
    return Array.from(after.text).length <= limit ? after : shortenInsertion(before, after, limit, Array.from<string>)
  }

  explainCut = (pasted: string) => Array.from(pasted).length > 250 && '最多 250 字，超出的部分没有粘贴进来'
}

const countLines = (text: string) => text.split('\n').length

/** At most 8 lines. */
export class LineLimitFormatter implements TextInputFormatter {
  formatEdit(before: EditValue, after: EditValue, stored: string): EditValue {
    return countLines(after.text) > Math.max(8, countLines(stored)) ? before : after
  }

  explainCut = (pasted: string) => countLines(pasted) > 8 && '最多 8 行，这段文字没有粘贴进来'
}

/** Replaces line breaks by spaces. */
export class SingleLineFormatter implements TextInputFormatter {
  formatEdit(_before: EditValue, after: EditValue): EditValue {
    const join = (text: string) => text.replace(/[\r\n]+/g, ' ')
    return { text: join(after.text), caret: join(after.text.slice(0, after.caret)).length }
  }
}

/**
 * Limits a whole number to `max`. Anything else, such as 12.5, stays as typed, so that the form can refuse it: without
 * its dot it would be 125, and somebody pays that.
 */
export class MaxValueFormatter implements TextInputFormatter {
  constructor(readonly max: number) {}

  formatEdit(_before: EditValue, after: EditValue): EditValue {
    if (!/^\d+$/.test(after.text)) return after
    const number = Number(after.text)
    if (number > this.max) return endAt(String(this.max))
    return after.text.length > 1 && after.text.startsWith('0') ? endAt(String(number)) : after
  }
}

/** Removes all characters that don't match. Don't use it for amounts: the rest would be another number. */
export class CharacterFormatter implements TextInputFormatter {
  constructor(readonly allowed: RegExp) {}

  formatEdit(_before: EditValue, after: EditValue): EditValue {
    const keep = (text: string) => Array.from(text, (sign) => (this.allowed.test(sign) ? sign : '')).join('')
    return { text: keep(after.text), caret: keep(after.text.slice(0, after.caret)).length }
  }
}

/**
 * Applies the formatters to an edit. An edit leaves the text after the caret unchanged, which tells where the caret was
 * before.
 */
export function applyFormatters(
  before: string,
  after: EditValue,
  formatters: readonly TextInputFormatter[],
  stored = before,
): EditValue {
  const caret = Math.max(0, Math.min(before.length, before.length - (after.text.length - after.caret)))
  const start = { text: before, caret }
  return formatters.reduce((edit, formatter) => formatter.formatEdit(start, edit, stored), after)
}
