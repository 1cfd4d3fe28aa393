import { onAppLifecycle, poller } from '@/core/appLife'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { pagedHolder } from '@/core/pagedHolder'
import type { Page } from '@/core/router'
import { fetchTimeMailHome, fetchTimeMailLetters, type MailFolder } from '../api'
import { sentLetters } from '../desk/sentLetters'
import { isReplyInProgress, type TimeMailLetter } from '../letter'

/** The post office: what it says of itself, and the letters of one folder. */
export function createMailbox(page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>) {
  const folder = stateHolder<MailFolder>('INBOX')
  const home = asyncHolder(fetchTimeMailHome)
  const letters = pagedHolder({
    load: (number, wanted: MailFolder) => fetchTimeMailLetters(wanted, number),
    keyOf: ({ id }: TimeMailLetter) => id,
    query: folder.get,
  })
  const reload = async () => void (await Promise.all([home.refresh(), letters.refresh()]))
  /** Nobody has asked for it, so a failure isn't told. Letters further down wait for their replies as well. */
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
  // also of one that was still on its way when its desk closed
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
      // received letters must not stand under "sent" while the others are on their way
      letters.reset()
      void letters.refresh()
      // the counts on the tabs, too
      void home.renewQuietly()
    },
  }
}

export type Mailbox = ReturnType<typeof createMailbox>
