/** Words that come back to the field where they were written stand in front of what was typed since. */
export const withReturned = (typed: string, words: string): string => (typed.trim() ? `${words}\n${typed}` : words)

/** They had arrived after all, and are not to be said twice. */
export const withoutReturned = (typed: string, words: string): string =>
  typed.trim() === words ? '' : typed.startsWith(`${words}\n`) ? typed.slice(words.length + 1) : typed
