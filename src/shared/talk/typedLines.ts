import { holderFamily, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { keepWork } from '@/shared/keptWork'
import { hasLines, withReturned } from './returnedWords'

/** It would be held against its own author, who signs in again. */
const untilSignOut = {
  onClose(end: () => void) {
    const stop = session.onUserChange(() => {
      stop()
      end()
    })
    return stop
  },
}

/**
 * What was typed in talks of one kind and not said yet, one text for each talk: for whoever leaves it and comes back,
 * also after the app has ended.
 */
export const typedLines = (kind: string) =>
  perUser(() =>
    holderFamily((id: string) => {
      const line = stateHolder('')
      const write = () => line.get() || undefined
      const kept = keepWork(untilSignOut, { name: () => `line ${kind} ${id}`, state: line, write })
      void kept
        .start()
        .then((left) => left && line.set((typed) => (hasLines(typed, left) ? typed : withReturned(typed, left))))
      return line
    }),
  )
