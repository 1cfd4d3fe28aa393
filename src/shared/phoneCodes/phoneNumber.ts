/** Returns the 11 digits of a mobile number in any notation, or undefined if it isn't one. */
export function normalizePhone(text: string): string | undefined {
  const digits = dropCountryCode(text)
  return /^1[3-9]\d{9}$/.test(digits) ? digits : undefined
}

/** Removes separators and the country code: "+86 138-0000 0000" → "13800000000". */
function dropCountryCode(text: string): string {
  const plain = text.replace(/[\s\-()（）]/g, '')
  const code = ['+86', '0086'].find((start) => plain.startsWith(start)) ?? '86'
  const hasCode = plain.startsWith(code) && (code !== '86' || plain.length === 13)
  return hasCode ? plain.slice(code.length) : plain
}

/** The account pages accept any 11 digits that begin with 1. The service checks the rest. */
export const isMainlandPhone = (text: string): boolean => /^1\d{10}$/.test(withoutBlanks(text))

export const withoutBlanks = (text: string): string => text.replace(/\s/g, '')

export const isValidSmsCode = (text: string): boolean => /^\d{4,8}$/.test(text.trim())

/** "13800001234" → "138****1234". Other texts stay as they are. */
export function maskPhone(text: string): string {
  const digits = text.replace(/\D/g, '')
  return digits.length === 11 ? `${digits.slice(0, 3)}****${digits.slice(7)}` : text
}
