import { derivedHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { createSteppedPlay, type Step } from '../games'
import { type DavinciMatch, findLastLine, isActive } from './davinciMatch'

interface Spoken extends Step {
  readonly text: string
}

/** Shows the agent's newest message long enough to read it. After the end of a match it stays. */
export function createSpeech(page: Pick<Page, 'alive' | 'onClose'>) {
  const spoken = createSteppedPlay<Spoken>(page)
  let heardId: string | undefined
  return {
    line: derivedHolder(() => spoken.state.get()?.text, [spoken.state]),
    hear(match: DavinciMatch) {
      const line = findLastLine(match)
      if (!line || line.id === heardId) return
      heardId = line.id
      spoken.play([{ text: line.content, lasts: isActive(match) ? 6000 : Number.POSITIVE_INFINITY }])
    },
    hush: spoken.stop,
  }
}
