/** Whether the input contains a text that was given back. It stands there on its own lines. */
export const hasLines = (typed: string, words: string): boolean => `\n${typed.trim()}\n`.includes(`\n${words}\n`)

/** Removes a text that was given back, because it has arrived after all. */
export function withoutLines(typed: string, words: string): string {
  if (!hasLines(typed, words)) return typed
  const rest = `\n${typed.trim()}\n`.replace(`\n${words}\n`, () => '\n').trim()
  // keep a space that was just typed
  return rest && rest + typed.slice(typed.trimEnd().length)
}

/**
 * Gives a text back to the input: before what was typed since, but after `earlier` texts that were given back before.
 */
export function withReturned(typed: string, words: string, earlier: readonly string[] = []): string {
  if (!typed.trim()) return words
  const known = earlier.filter((one) => hasLines(typed, one)).join('\n')
  const isBehind = known !== '' && `${typed}\n`.startsWith(`${known}\n`)
  return isBehind ? `${known}\n${words}${typed.slice(known.length)}` : `${words}\n${typed}`
}
