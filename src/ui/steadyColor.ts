/** Picks one of the colors, always the same one for the same text. */
export function steadyColor(text: string, colors: readonly string[]): string {
  let hash = 0
  for (const letter of text) hash = (hash * 31 + (letter.codePointAt(0) ?? 0)) >>> 0
  return colors[hash % colors.length] ?? ''
}
