/** The results of pages that were opened from this one, by the patterns of their locations. */
export interface Answers {
  /**
   * Calls `take` with the result of such a page, also if it closed before. Returns a function that removes the
   * listener.
   */
  hear(pattern: string, take: (answer: unknown) => void): () => void
  tell(pattern: string, answer: unknown): void
}

export function createAnswers(): Answers {
  const takers = new Map<string, (answer: unknown) => void>()
  const unheard = new Map<string, unknown>()
  return {
    hear(pattern, take) {
      takers.set(pattern, take)
      if (unheard.has(pattern)) {
        const answer = unheard.get(pattern)
        unheard.delete(pattern)
        take(answer)
      }
      return () => {
        if (takers.get(pattern) === take) takers.delete(pattern)
      }
    },
    tell(pattern, answer) {
      const take = takers.get(pattern)
      if (take) take(answer)
      else unheard.set(pattern, answer)
    },
  }
}
