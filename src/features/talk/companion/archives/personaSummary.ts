import type { SavePersona } from '@/features/talk/personas'

const SEXES: Record<string, string> = { male: '男', female: '女', other: '其他' }
const SHORT = 10

/** A short description of an archive's own persona, or undefined if it has none. */
export function summarizePersona({ custom, name, sex, prompt }: SavePersona): string | undefined {
  if (!custom) return undefined
  const setting = prompt.replace(/\s+/g, ' ').trim()
  const short = setting.length > SHORT ? `${setting.slice(0, SHORT)}…` : setting
  const summary = name || SEXES[sex] || short
  return summary ? `人设 · ${summary}` : '单独人设'
}
