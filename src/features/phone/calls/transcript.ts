import { stateHolder, type Watchable } from '@/core/holders'
import { placeOf, turnOf, wordsOf } from './callEvents'
import type { CallEvent } from './line/callSocket'

export interface CallTranscriptLine {
  readonly key: string
  readonly isUsers: boolean
  readonly text: string
}

/** The transcript of a call. The service may send a text twice or in pieces, so each line has a key. */
export function createTranscript() {
  const lines = stateHolder<readonly CallTranscriptLine[]>([])
  const pieces = new Map<string, Map<number, string>>()
  /** Part of the keys, because the service may use the same turn ids again after a new connection. */
  let connection = 0

  const put = (line: CallTranscriptLine) =>
    lines.set((all) =>
      all.some(({ key }) => key === line.key) ? all.map((old) => (old.key === line.key ? line : old)) : [...all, line],
    )
  const addAgentLine = (turnId: string, text: string) => {
    if (turnId && text) put({ key: `agent:${turnId}`, isUsers: false, text })
  }
  function addUserLine(turnId: string, text: string) {
    const key = `user:${turnId || text.replace(/\s+/g, ' ').trim()}`
    if (text && !lines.get().some((line) => line.key === key)) put({ key, isUsers: true, text })
  }
  /** Joins the pieces in the order of their indexes, as they may arrive in any order. */
  function addAgentPiece(turnId: string, index: number, text: string) {
    if (!turnId || !text) return
    const turn = pieces.get(turnId) ?? new Map<number, string>()
    pieces.set(turnId, turn.set(index, text))
    const inOrder = [...turn].sort(([one], [other]) => one - other)
    addAgentLine(turnId, inOrder.map(([, piece]) => piece).join(''))
  }
  return {
    lines: lines as Watchable<readonly CallTranscriptLine[]>,
    hear(event: CallEvent) {
      if (event.type === 'socket_connected') connection++
      const turnId = turnOf(event) && `${connection}:${turnOf(event)}`
      if (event.type === 'asr_result') addUserLine(turnId, wordsOf(event))
      if (event.type === 'ai_reply_chunk') addAgentPiece(turnId, placeOf(event), wordsOf(event))
      if (event.type === 'ai_reply_completed') addAgentLine(turnId, wordsOf(event))
    },
  }
}
