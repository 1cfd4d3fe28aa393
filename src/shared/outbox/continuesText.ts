/**
 * Whether the user is still correcting or extending the text that was sent, and hasn't begun another one: at least half
 * of it is left, at its beginning and its end.
 */
export function continuesText(sent: string, now: string): boolean {
  if (now.includes(sent)) return true
  const shorter = Math.min(sent.length, now.length)
  let start = 0
  while (start < shorter && sent[start] === now[start]) start++
  let end = 0
  while (end < shorter - start && sent.at(-1 - end) === now.at(-1 - end)) end++
  return start + end >= sent.length / 2
}
