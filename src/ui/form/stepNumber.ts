/** The text of a number field after a tap on its plus (`delta` above 0) or minus button. */
export function stepNumber(text: string, delta: number, min = -Infinity, max = Infinity): string {
  const number = Number.parseInt(text, 10) || 0
  return String(Math.min(max, Math.max(min, number + delta)))
}
