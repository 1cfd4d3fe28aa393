import type { Agreement } from '@/platform/tabLock'

/** If another tab sends the same thing so soon after the answer, it isn't a second order: nobody taps that fast. */
const SAME_MOMENT = 1000

/** Finds the request id for something that another tab may be sending, too, or whose entry it has already removed. */
export function createSharedIds(
  agreeOnId: (subject: string, id: string) => Promise<Agreement | undefined>,
  after: (milliseconds: number, action: () => void) => unknown,
) {
  /** For requests that have just ended and whose ids other tabs can still take over: functions that end this. */
  const agreements = new Map<string, () => void>()
  /** The ids of requests whose answers this tab has lost, by subject. */
  const unheard = new Map<string, string>()
  return {
    findUnheard: (subject: string) => unheard.get(subject),
    noteUnheard: (subject: string, id: string) => void unheard.set(subject, id),
    forget(id: string) {
      for (const [subject, sentId] of unheard) if (sentId === id) unheard.delete(subject)
    },

    /** Without an id there is nothing to agree on. */
    async agree(subject: string, id: string | undefined): Promise<Agreement | undefined> {
      // if this tab sends it again, it is a new order
      agreements.get(subject)?.()
      return id === undefined ? undefined : agreeOnId(subject, id).catch(() => undefined)
    },
    endSoon(subject: string, { letGo }: Agreement) {
      agreements.set(subject, letGo)
      after(SAME_MOMENT, letGo)
    },
  }
}
