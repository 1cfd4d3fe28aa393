import type { Agreement } from '@/platform/tabLock'

/** What another tab sends so soon after an answer was meant as the same thing: nobody taps twice as fast in two tabs. */
const SAME_MOMENT = 1000

/** Under which id something goes out that another tab may send as well, or has found out about. */
export function createSharedIds(
  agreeOnId: (subject: string, id: string) => Promise<Agreement | undefined>,
  after: (milliseconds: number, action: () => void) => unknown,
) {
  /** Other tabs may still take over the ids of requests that have just ended: ways to end that. */
  const agreements = new Map<string, () => void>()
  /** Of what this tab has sent without hearing how it ended. */
  const unheard = new Map<string, string>()
  return {
    findUnheard: (subject: string) => unheard.get(subject),
    noteUnheard: (subject: string, id: string) => void unheard.set(subject, id),
    forget(id: string) {
      for (const [subject, sentId] of unheard) if (sentId === id) unheard.delete(subject)
    },

    /** Without an id there is nothing to agree on: it is known already, or can be looked up. */
    async agree(subject: string, id: string | undefined): Promise<Agreement | undefined> {
      // once more from this tab is a new one
      agreements.get(subject)?.()
      return id === undefined ? undefined : agreeOnId(subject, id).catch(() => undefined)
    },
    endSoon(subject: string, { letGo }: Agreement) {
      agreements.set(subject, letGo)
      after(SAME_MOMENT, letGo)
    },
  }
}
