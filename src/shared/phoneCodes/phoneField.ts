import { CharacterFormatter, type EditValue, type TextInputFormatter } from '@/ui/form/formatters'
import { normalizePhone } from './phoneNumber'

/**
 * A number that is pasted or filled in by the phone comes whole and decorated, as "+86 138 …": it is taken for what it
 * is, before the field drops all but digits and cuts at eleven.
 */
const wholeNumber: TextInputFormatter = {
  formatEdit(before: EditValue, after: EditValue): EditValue {
    let start = 0
    while (start < after.caret && before.text[start] === after.text[start]) start++
    const phone = normalizePhone(after.text) ?? normalizePhone(after.text.slice(start, after.caret))
    if (phone) return { text: phone, caret: phone.length }
    // Typed sign by sign there is no whole number yet. None of this country begins with "861".
    const code = /^(?:\+|00)?86(?=1)/.exec(after.text)?.[0] ?? ''
    return { text: after.text.slice(code.length), caret: Math.max(0, after.caret - code.length) }
  },
}

export const digitsOnly = [new CharacterFormatter(/\d/)]

export const phoneFormatters = [wholeNumber, ...digitsOnly]
