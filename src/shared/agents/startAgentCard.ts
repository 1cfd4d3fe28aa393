import { encodePathSegment } from '@/core/api'
import { textOf } from '@/core/json'
import { type Page, router } from '@/core/router'
import { tellFailure } from '@/ui/feedback'
import { setSurely } from '../outbox'
import { playAgentCard } from './api'

export interface CardStart {
  /** Nothing is opened if this page was closed meanwhile. */
  readonly page?: Pick<Page, 'alive'>
  /** Replaces the current page. */
  readonly replace?: boolean
}

/** Starts the story of a group or game card and opens it. */
export async function startAgentCard(cardId: string, { page, replace = false }: CardStart = {}): Promise<boolean> {
  const id = cardId.trim()
  if (!id) return false
  const isShown = () => page?.alive ?? true
  try {
    const save = await setSurely(() => playAgentCard(id))
    if (!isShown()) return false
    const location = `/stories/chat/${encodePathSegment(textOf(save.conversation_id).trim())}` as const
    if (replace) router.replace(location)
    else void router.push(location)
    return true
  } catch (error) {
    if (isShown()) tellFailure(error, '开局失败，请稍后再试')
    return false
  }
}
