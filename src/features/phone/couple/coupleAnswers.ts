import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { type KeptWork, keepWork } from '@/shared/keptWork'
import { fetchChatMessages } from '@/shared/microChat/api'
import { readMicroChatMessages } from '@/shared/microChat/records/messageList'
import { findOwnMessage, placeNow } from '@/shared/microChat/sentMessages'
import { outboxFor, setSurely } from '@/shared/outbox'
import { type CoupleQuestion, sendCoupleAnswer } from './api'

/** The id outlives a refusal, which may have been said to the repeat of an answer that had arrived. */
const answers = outboxFor('coupleAnswer')

/** What the user writes to the question of the day. It is theirs until the agent has it. */
export function createCoupleAnswers(agentId: string) {
  const draft = stateHolder('')
  let kept: KeptWork | undefined
  const giveBack = (text: string) =>
    draft.set((typed) => (typed.includes(text) ? typed : [text, typed].filter(Boolean).join('\n')))

  /**
   * What was sent without a clear answer either stands in the chat or may be sent again, under the same id. Answers the
   * ids of those that the agent has.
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

    /** For as long as somebody can write there. */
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
          // Not before the outbox has the words, or an app that ends now would lose them. And at once, or it would find
          // them here as well, and send them as new ones.
          if (!id) draft.set('')
          kept?.update()
          id = sent.id
          return sendCoupleAnswer(agentId, text, id)
        })
      try {
        return await setSurely(send)
      } catch (error) {
        // it stands in the chat: written once more it would be a second one
        if ((await restore()).includes(id)) return ''
        throw error
      }
    },
  }
}

export type CoupleAnswers = ReturnType<typeof createCoupleAnswers>
