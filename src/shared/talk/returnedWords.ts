/** Words that were given back stand in the input as lines of their own, among what was typed since. */
export const hasLines = (typed: string, words: string): boolean => `\n${typed.trim()}\n`.includes(`\n${words}\n`)

/** They have arrived after all. */
export function withoutLines(typed: string, words: string): string {
  if (!hasLines(typed, words)) return typed
  const rest = `\n${typed.trim()}\n`.replace(`\n${words}\n`, () => '\n').trim()
  // a space that was just typed parts the next word from the last one
  return rest && rest + typed.slice(typed.trimEnd().length)
}

/** They go in front of what was typed since, but behind `earlier` ones that have come back before them and stand there still. */
export function withReturned(typed: string, words: string, earlier: readonly string[] = []): string {
  if (!typed.trim()) return words
  const known = earlier.filter((one) => hasLines(typed, one)).join('\n')
  const isBehind = known !== '' && `${typed}\n`.startsWith(`${known}\n`)
  return isBehind ? `${known}\n${words}${typed.slice(known.length)}` : `${words}\n${typed}`
}
