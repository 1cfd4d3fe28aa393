import { countGraphemes, graphemes } from '@/ui/text/graphemes'

/** What a text field holds: its text, and the place where typing goes on. */
export interface EditValue {
  readonly text: string
  readonly caret: number
}

/**
 * Decides what a field takes when somebody typed, pasted or deleted in it. `stored` is the text that it was given, before
 * anybody wrote there: one that is longer than its limit may be written up to its length again.
 */
export interface TextInputFormatter {
  formatEdit(before: EditValue, after: EditValue, stored: string): EditValue
}

const endAt = (text: string): EditValue => ({ text, caret: text.length })

/** Makes room by shortening what was put in, so that the words behind the caret stay. */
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

/** At most `max` characters as people see them. */
export class GraphemeLimitFormatter implements TextInputFormatter {
  constructor(readonly max: number) {}

  formatEdit(before: EditValue, after: EditValue, stored: string): EditValue {
    if (after.text.length <= this.max || countGraphemes(after.text) <= this.max) return after
    const limit = Math.max(this.max, countGraphemes(stored))
    return countGraphemes(after.text) <= limit ? after : shortenInsertion(before, after, limit, graphemes)
  }
}

/** At most 250 code points, as the service counts them in introductions. */
export class RuneLimitFormatter implements TextInputFormatter {
  formatEdit(before: EditValue, after: EditValue, stored: string): EditValue {
    const limit = Math.max(250, Array.from(stored).length)
    return Array.from(after.text).length <= limit ? after : shortenInsertion(before, after, limit, Array.from<string>)
  }
}

/** At most 8 lines. */
export class LineLimitFormatter implements TextInputFormatter {
  formatEdit(before: EditValue, after: EditValue, stored: string): EditValue {
    const countLines = (text: string) => text.split('\n').length
    return countLines(after.text) > Math.max(8, countLines(stored)) ? before : after
  }
}

/** One paragraph: line breaks, typed or pasted, become a space. */
export class SingleLineFormatter implements TextInputFormatter {
  formatEdit(_before: EditValue, after: EditValue): EditValue {
    const join = (text: string) => text.replace(/[\r\n]+/g, ' ')
    return { text: join(after.text), caret: join(after.text.slice(0, after.caret)).length }
  }
}

/**
 * Keeps a number at or below `max`. What is no whole number stays as it is, for the form to refuse: without its dot 12.5
 * would be 125, and somebody pays that.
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

/** Drops every character that doesn't match. Not for amounts: what is left would be another one. */
export class CharacterFormatter implements TextInputFormatter {
  constructor(readonly allowed: RegExp) {}

  formatEdit(_before: EditValue, after: EditValue): EditValue {
    const keep = (text: string) => Array.from(text, (sign) => (this.allowed.test(sign) ? sign : '')).join('')
    return { text: keep(after.text), caret: keep(after.text.slice(0, after.caret)).length }
  }
}

/** Keeps digits and a minus in front of them. */
export class WholeNumberFormatter implements TextInputFormatter {
  formatEdit(_before: EditValue, after: EditValue): EditValue {
    const keep = (text: string) => text.replace(/[^\d-]/g, '').replace(/(?!^)-/g, '')
    return { text: keep(after.text), caret: keep(after.text.slice(0, after.caret)).length }
  }
}

/** Where the caret stood before an edit: the text behind the caret is what an edit leaves alone. */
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
