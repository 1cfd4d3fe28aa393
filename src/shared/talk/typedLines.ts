import { holderFamily, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { userPrefs } from '@/core/userPrefs'
import { keepWork, leaveWork } from '@/shared/keptWork'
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
  perUser(() => {
    const own = userPrefs()
    return holderFamily((id: string) => {
      const line = stateHolder('')
      const name = `line ${kind} ${id}`
      const write = () => line.get() || undefined
      const kept = keepWork(untilSignOut, { name: () => name, state: line, write })
      void kept
        .start()
        .then((left) => left && line.set((typed) => (hasLines(typed, left) ? typed : withReturned(typed, left))))
      // what was refused because the session has ended comes back a moment after that
      const leave = (text: string) => text && void leaveWork(name, text, own).catch(console.debug)
      untilSignOut.onClose(() => void line.watch(leave))
      return line
    })
  })
