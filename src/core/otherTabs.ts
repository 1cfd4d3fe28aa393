import { type Session, session } from './session'

const startAnew = () => window.location.replace('/')

/**
 * All tabs of a browser share one session. When somebody signs in or out in another tab, the pages of this one belong
 * to a user who has left, so it starts anew. Answers the way to stop.
 */
export function followOtherTabs(user: Session = session, restart: () => void = startAnew): () => void {
  const tabs = new BroadcastChannel('session')
  const stop = user.onUserChange(() => {
    // told only when the others can read it
    void user.readStoredUserId().then(() => tabs.postMessage('changed'))
  })
  tabs.onmessage = async () => {
    if ((await user.readStoredUserId()) !== (await user.readUserId())) restart()
  }
  return () => {
    stop()
    tabs.close()
  }
}
