import { holderFamily, stateHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { session } from '@/core/session'
import { userPrefs } from '@/core/userPrefs'
import { keepWork, leaveWork } from '@/shared/keptWork'
import { hasLines, withReturned } from './returnedWords'

/**
 * Acts as a page that closes when the user signs out. Otherwise the place of the text would still be locked when they
 * sign in again.
 */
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
 * The unsent texts of one kind of conversation, one for each. They are still there when the user comes back, also after
 * a restart.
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
      // if a message was refused because the session has ended, its text comes back only after the sign-out
      const leave = (text: string) => text && void leaveWork(name, text, own).catch(console.debug)
      untilSignOut.onClose(() => void line.watch(leave))
      return line
    })
  })
