import { onAppLifecycle, poller } from '@/core/appLife'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import type { Page } from '@/core/router'
import { fetchTimeMailHome, fetchTimeMailLetters, type MailFolder } from '../api'
import { sentLetters } from '../desk/sentLetters'
import { isReplyInProgress, type TimeMailLetter } from '../letter'

export function createMailbox(page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>) {
  const folder = stateHolder<MailFolder>('INBOX')
  const home = asyncHolder(fetchTimeMailHome)
  const letters = pagedHolder({
    load: (number, wanted: MailFolder) => fetchTimeMailLetters(wanted, number),
    keyOf: ({ id }: TimeMailLetter) => id,
    query: folder.get,
  })
  const reload = async () => void (await Promise.all([home.refresh(), letters.refresh()]))
  /**
   * Refreshes in the background, without showing failures. Loads all pages of the list, because letters further down
   * may also be waiting for replies.
   */
  async function lookAgain() {
    if (!page.alive) return
    await Promise.all([home.renewQuietly(), letters.renew({ whole: true, quietly: true })])
  }

  const looks = poller(page, { every: 5000, followApp: true, when: page.isCurrent, tick: lookAgain })
  const planLooks = () => {
    const shown = [...letters.state.get().items, ...(home.state.get().value?.recentSent ?? [])]
    if (shown.some(isReplyInProgress)) looks.start()
    else looks.stop()
  }
  page.onClose(home.state.watch(planLooks))
  page.onClose(letters.state.watch(planLooks))
  page.onClose(onAppLifecycle((life) => life === 'resumed' && void lookAgain()))
  // also after a letter that was still being sent when the user left its page
  page.onClose(sentLetters.watch(() => void reload()))

  void reload()
  return {
    folder: folder as Watchable<MailFolder>,
    home,
    letters,
    reload,
    lookAgain,
    switchFolder(next: MailFolder) {
      if (next === folder.get()) return
      folder.set(next)
      // don't show the letters of the old folder until the new ones are loaded
      letters.reset()
      void letters.refresh()
      // for the counts on the tabs
      void home.renewQuietly()
    },
  }
}

export type Mailbox = ReturnType<typeof createMailbox>
