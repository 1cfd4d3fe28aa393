import type { Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import type { FollowedState } from '@/shared/followRecord'
import { showGameNotice } from '@/ui/feedback'
import { createSteppedPlay, onEachAnswer, type Step } from '../games'
import { isReadable, textOfLine } from './agentLines'
import { type GomokuDialogue, type GomokuMatch, isFinished } from './gomokuMatch'

interface Speech extends Step {
  readonly line: GomokuDialogue
}

/** Three seconds, and one more for every ten characters, but at least 5 and at most 12. */
export function speechLasts(text: string): number {
  const seconds = Math.floor([...text].length / 10) + 3
  return 1000 * Math.min(Math.max(seconds, 5), 12)
}

/**
 * The newest message of either player, for as long as it takes to read it. Messages from before the page was opened
 * aren't shown.
 */
export function followSpeech(
  page: Pick<Page, 'alive' | 'onClose'>,
  match: Watchable<FollowedState<GomokuMatch>>,
): Watchable<Speech | undefined> {
  const speech = createSteppedPlay<Speech>(page)
  onEachAnswer(match, (now, before) => {
    if (now.id !== before?.id) return speech.stop()
    const isOver = isFinished(now)
    // the result already shows the agent's last message
    if (isOver) speech.stop()
    const known = new Map(before.dialogues.map((line) => [line.id, line]))
    for (const line of now.dialogues) {
      const old = known.get(line.id)
      if (old?.status === line.status && old.content === line.content) continue
      if (isReadable(line)) {
        if (!isOver) speech.play([{ line, lasts: speechLasts(textOfLine(line)) }])
      } else if (line.isAgents && line.status === 'FAILED')
        showGameNotice(line.content.trim() || '智能体暂时没有回复', 'warning')
    }
  })
  return speech.state
}
