import { stateHolder, type Watchable } from '@/core/holders'
import type { FollowedRecord } from '@/shared/followRecord'
import { changeSurely, createRepeatable } from '@/shared/outbox'
import { withoutLines, withReturned } from '@/shared/talk/returnedWords'
import { typedLines } from '@/shared/talk/typedLines'
import { showGameNotice } from '@/ui/feedback'
import { graphemes } from '@/ui/text/graphemes'
import { onEachAnswer } from '../games'
import * as api from './api'
import type { GomokuMatch } from './gomokuMatch'

/** In characters as people see them. */
const LONGEST_LINE = 160

const drafts = typedLines('gomoku')

const ownLines = ({ dialogues }: GomokuMatch) => dialogues.filter(({ isAgents }) => !isAgents)

/** What the user says to the agent during a match. It goes beside the moves: neither waits for the other. */
export function createMatchTalk(
  match: FollowedRecord<GomokuMatch>,
  tellProblem: (error: unknown, fallback: string) => void,
) {
  const isSending = stateHolder(false)
  const requests = createRepeatable<GomokuMatch>()

  /** A line whose answer got lost stands there all the same: sent again it would be said twice. */
  onEachAnswer(match.state, (now, before) => {
    const line = ownLines(now).at(-1)
    const isNew = line && line.id !== (before && ownLines(before).at(-1)?.id)
    if (isNew) drafts.of(now.id).set((typed) => withoutLines(typed, line.content))
  })

  async function send(before: GomokuMatch, text: string): Promise<boolean> {
    const draft = drafts.of(before.id)
    const said = ownLines(before).length
    // the next line may be written meanwhile
    draft.set('')
    isSending.set(true)
    try {
      const now = await changeSurely(
        () => requests.run([before.id, said, text].join(), (id) => api.sendGomokuLine(before.id, text, id)),
        async () => {
          const latest = await api.fetchGomokuMatch(before.id)
          return ownLines(latest).some(({ content }, at) => at >= said && content === text) && latest
        },
      )
      // another match may have begun
      if (match.state.get().value?.id === now.id) match.set(now)
      return true
    } catch (error) {
      draft.set((typed) => withReturned(typed, text))
      tellProblem(error, '这句话没有发出去，请稍后再试')
      // it may have ended elsewhere
      void match.refresh()
      return false
    } finally {
      isSending.set(false)
    }
  }

  return {
    isSending: isSending as Watchable<boolean>,
    draftOf: (matchId: string) => drafts.of(matchId),

    /** Answers whether it was said, and nothing written since: then the keyboard may go. */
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
