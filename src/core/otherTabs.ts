import { type Session, session } from './session'

const startAnew = () => window.location.replace('/')

/**
 * All tabs of a browser share one session. When the user signs in or out in another tab, this tab still shows pages of
 * the old user, so the app starts again. Returns a function that stops this.
 */
export function followOtherTabs(user: Session = session, restart: () => void = startAnew): () => void {
  const tabs = new BroadcastChannel('session')
  const stop = user.onUserChange(() => {
    // only when the new id is stored, because the other tabs read it there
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
