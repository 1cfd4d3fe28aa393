import { stateHolder, type Watchable } from '@/core/holders'
import type { FollowedRecord } from '@/shared/followRecord'
import { changeSurely, outboxFor } from '@/shared/outbox'
import { withoutLines, withReturned } from '@/shared/talk/returnedWords'
import { typedLines } from '@/shared/talk/typedLines'
import { showGameNotice } from '@/ui/feedback'
import { graphemes } from '@/ui/text/graphemes'
import { onEachAnswer } from '../games'
import * as api from './api'
import type { GomokuMatch } from './gomokuMatch'

/** In visible characters. */
const LONGEST_LINE = 160

const drafts = typedLines('gomoku')
const lines = outboxFor('gomoku line', { endsWithRefusal: true, forgetsOvertaken: true })

const ownLines = ({ dialogues }: GomokuMatch) => dialogues.filter(({ isAgents }) => !isAgents)

/** The user's messages to the agent during a match. They don't wait for moves, and moves don't wait for them. */
export function createMatchTalk(
  match: FollowedRecord<GomokuMatch>,
  tellProblem: (error: unknown, fallback: string) => void,
) {
  const isSending = stateHolder(false)

  /**
   * If the answer to a message got lost, but the match contains it, it is removed from the input. Otherwise the user
   * would send it twice.
   */
  onEachAnswer(match.state, (now, before) => {
    const line = ownLines(now).at(-1)
    const isNew = line && line.id !== (before && ownLines(before).at(-1)?.id)
    if (isNew) drafts.of(now.id).set((typed) => withoutLines(typed, line.content))
  })

  async function send(before: GomokuMatch, text: string): Promise<boolean> {
    const draft = drafts.of(before.id)
    const said = ownLines(before).length
    // the user may already type the next message
    draft.set('')
    isSending.set(true)
    try {
      const now = await changeSurely(
        () =>
          lines.send({ place: before.id, key: `${said} ${text}` }, ({ id }) => api.sendGomokuLine(before.id, text, id)),
        async () => {
          const latest = await api.fetchGomokuMatch(before.id)
          return ownLines(latest).some(({ content }, at) => at >= said && content === text) && latest
        },
      )
      // a new match may have begun meanwhile
      if (match.state.get().value?.id === now.id) match.set(now)
      return true
    } catch (error) {
      draft.set((typed) => withReturned(typed, text))
      tellProblem(error, '这句话没有发出去，请稍后再试')
      // the match may have ended on another device
      void match.refresh()
      return false
    } finally {
      isSending.set(false)
    }
  }

  return {
    isSending: isSending as Watchable<boolean>,
    draftOf: (matchId: string) => drafts.of(matchId),

    /** Returns whether the message was sent and nothing was typed since. The keyboard can be closed then. */
    async say(): Promise<boolean> {
      const { value: now } = match.state.get()
      if (now?.status !== 'ACTIVE' || isSending.get()) return false
      const text = drafts.of(now.id).get().trim()
      if (!text) return false
      if (now.isAgentWriting) showGameNotice('等对方说完这句再发')
      else if (graphemes(text).length > LONGEST_LINE) showGameNotice(`每次最多发送${LONGEST_LINE}字`, 'warning')
      else return (await send(now, text)) && drafts.of(now.id).get() === ''
      return false
    },
  }
}
