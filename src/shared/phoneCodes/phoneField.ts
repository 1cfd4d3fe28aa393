import { CharacterFormatter, type EditValue, type TextInputFormatter } from '@/ui/form/formatters'
import { normalizePhone } from './phoneNumber'

/**
 * Pasted and autofilled numbers can look like "+86 138 …". This extracts the number before the field removes everything
 * but digits and cuts the text off after eleven.
 */
const wholeNumber: TextInputFormatter = {
  formatEdit(before: EditValue, after: EditValue): EditValue {
    let start = 0
    while (start < after.caret && before.text[start] === after.text[start]) start++
    const phone = normalizePhone(after.text) ?? normalizePhone(after.text.slice(start, after.caret))
    if (phone) return { text: phone, caret: phone.length }
    // The number is still being typed. No number in China begins with "861", so this must be the country code.
    const code = /^(?:\+|00)?86(?=1)/.exec(after.text)?.[0] ?? ''
    return { text: after.text.slice(code.length), caret: Math.max(0, after.caret - code.length) }
  },
}

export const digitsOnly = [new CharacterFormatter(/\d/)]

export const phoneFormatters = [wholeNumber, ...digitsOnly]
