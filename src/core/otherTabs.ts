import { type Session, session } from './session'

const startAnew = () => window.location.replace('/')

/**
 * All tabs of a browser share one session. When the user signs in or out in another tab, this tab still shows pages of
 * the old user, so the app starts again. Returns a function that stops this.
 */
export function followOtherTabs(user: Session = session, restart: () => void = startAnew): () => void {
  const tabs = new BroadcastChannel('session')
  let own = user.readUserId()
  const stop = user.onUserChange((userId) => {
    own = Promise.resolve(userId)
    // only when the new id is stored, because the other tabs read it there
    void user.readUserId().then(() => tabs.postMessage('changed'))
  })
  tabs.onmessage = async () => {
    if ((await user.readUserId()) !== (await own)) restart()
  }
  return () => {
    stop()
    tabs.close()
  }
}
