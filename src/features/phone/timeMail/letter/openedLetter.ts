/*
 * Keeps one opened letter up to date and runs the two commands on it, withdrawing it and waiting
 * for the reply again. Loading and commands go through the same followRecord holder, whose state
 * the page draws. Each command brings its own test on the letter, by which its success can be
 * recognized even if the answer to the request was lost.
 */
import { newRequestId } from '@/core/api'
import type { Page } from '@/core/router'
import { followRecord } from '@/shared/followRecord'
import { showToast, tellFailure } from '@/ui/feedback'
import { cancelTimeMailLetter, fetchTimeMailLetter, markTimeMailLetterRead, retryTimeMailReply } from '../api'
import { hasReplyStopped, isCancelled, isReplyInProgress, isScheduled, type TimeMailLetter } from '../letter'

async function fetchAndRead(id: string): Promise<TimeMailLetter> {
  const letter = await fetchTimeMailLetter(id)
  if (!letter.isUnread) return letter
  // A failure here must not hide a letter that has loaded, so it is only logged and the unread
  // letter is returned.
  return markTimeMailLetterRead(id).catch((error) => {
    // the next load marks it as read
    console.debug(error)
    return letter
  })
}

const showAtCentre = (text: string) => showToast(text, { place: 'centre' })

/** Loads the letter again and again until its reply has arrived. */
export function createOpenedLetter(page: Pick<Page, 'alive' | 'onClose'>, id: string, known?: TimeMailLetter) {
  const letter = followRecord<TimeMailLetter>(page, {
    load: () => fetchAndRead(id),
    // Only PENDING and PROCESSING ask for another look. READY, FAILED and WAITING_ENERGY give
    // undefined.
    nextLook: (now) => (isReplyInProgress(now) ? 4000 : undefined),
  })

  interface Change {
    name: string
    send: () => Promise<TimeMailLetter>
    isDone: (now: TimeMailLetter) => boolean
    done: string
    fallback: string
  }
  async function change({ name, send, isDone, done, fallback }: Change) {
    // One command at a time: a second tap is dropped, not queued.
    if (letter.state.get().busy) return
    let isHeard = false
    const sendAndTell = async () => {
      const now = await send()
      isHeard = true
      // tell the user now, because they may have left the page
      showAtCentre(done)
      return now
    }
    try {
      // isHeard keeps the success message from appearing twice: sendAndTell sets it when the
      // answer arrives, and only without it is the message shown here.
      const after = await letter.command(name, sendAndTell, isDone)
      // the answer got lost, but the letter itself shows the change
      if (after && !isHeard) showAtCentre(done)
    } catch (error) {
      tellFailure(error, fallback, showAtCentre)
    }
  }

  // Set before the refresh, so that the page has something to show while the letter is loaded
  // again.
  if (known) letter.set(known)
  void letter.refresh()
  return {
    state: letter.state,
    reload: letter.refresh,

    async withdraw(confirm: () => Promise<boolean>) {
      const { value, busy } = letter.state.get()
      // The cheap checks come first, so the user isn't asked about a letter that can't be
      // withdrawn. The page is checked after the answer, because it may have closed meanwhile, and
      // `change` checks again for a command that began while the question was open.
      if (!value || busy || !isScheduled(value) || !(await confirm()) || !page.alive) return
      await change({
        name: 'withdraw',
        send: () => cancelTimeMailLetter(id),
        isDone: isCancelled,
        done: '信件已从投递队列撤回',
        fallback: '撤回失败',
      })
    },
    waitAgain: () =>
      change({
        name: 'wait again',
        send: () => retryTimeMailReply(id, newRequestId()),
        // Any status other than WAITING_ENERGY and FAILED counts as success, so a reply that is
        // already READY does too.
        isDone: (now) => !hasReplyStopped(now),
        done: '邮差重新出发了，本次重试不会重复扣费',
        fallback: '重新等待回信失败',
      }),
  }
}
