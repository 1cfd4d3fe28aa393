import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { type KeptWork, keepWork } from '@/shared/keptWork'
import { fetchChatMessages } from '@/shared/microChat/api'
import { readMicroChatMessages } from '@/shared/microChat/records/messageList'
import { findOwnMessage, placeNow } from '@/shared/microChat/sentMessages'
import { outboxFor, setSurely } from '@/shared/outbox'
import { type CoupleQuestion, sendCoupleAnswer } from './api'

/** A refusal doesn't end an entry here: it may be the response to a repeat, while the first try has arrived. */
const answers = outboxFor('coupleAnswer')

/** The user's answer to the question of the day. The text is kept until the agent has received it. */
export function createCoupleAnswers(agentId: string) {
  const draft = stateHolder('')
  let kept: KeptWork | undefined
  const giveBack = (text: string) =>
    draft.set((typed) => (typed.includes(text) ? typed : [text, typed].filter(Boolean).join('\n')))

  /**
   * Looks up answers that were sent without a clear result. If the chat doesn't contain them, they go back into the
   * input and can be sent again with the same id. Returns the ids of those that have arrived.
   */
  async function restore(): Promise<readonly string[]> {
    await answers.ready()
    const lost = answers.state.get().filter(({ place, state }) => place === agentId && state !== 'sending')
    if (lost.length === 0) return []
    const messages = readMicroChatMessages(await fetchChatMessages(agentId).catch(() => []))
    const arrived: string[] = []
    for (const entry of lost)
      if (entry.state !== 'refused' && findOwnMessage(messages, entry) >= 0) {
        arrived.push(entry.id)
        draft.set((typed) => (typed.trim() === entry.text ? '' : typed))
        await answers.settle(entry.id)
      } else if (answers.take(entry.id)) giveBack(entry.text)
    return arrived
  }

  return {
    draft: draft as Watchable<string>,
    write: (text: string) => draft.set(text),

    /** Restores an unfinished answer, and saves the input while the page is open. */
    async open(page: Pick<Page, 'onClose'>): Promise<void> {
      const write = () => draft.get() || undefined
      kept = keepWork(page, { name: () => `coupleAnswer:${agentId}`, state: draft, write })
      const left = await kept.start()
      if (left) giveBack(left)
      await restore()
    },

    async send(question: CoupleQuestion): Promise<string> {
      const text = draft.get().trim()
      const entry = { place: agentId, key: `${question.text}\n${text}`, text, details: placeNow([]) }
      let id = ''
      const send = () =>
        answers.send(entry, (sent) => {
          // Clear the input only when the outbox has stored the text, so that the end of the app can't lose it. But do
          // it at once: if the text were stored in both places, it would be sent twice.
          if (!id) draft.set('')
          kept?.update()
          id = sent.id
          return sendCoupleAnswer(agentId, text, id)
        })
      try {
        return await setSurely(send)
      } catch (error) {
        // The answer is in the chat. If this reported a failure, the user would send it twice.
        if ((await restore()).includes(id)) return ''
        throw error
      }
    },
  }
}

export type CoupleAnswers = ReturnType<typeof createCoupleAnswers>
