/*
 * Collects the HTML cards of a chat and hands them to `drawCardsAhead` after a pause. The effect
 * starts over when the messages, the look or `busy` change, so the work waits until the chat has
 * been quiet for 1.5 seconds.
 */
import { type RefObject, useEffect } from 'react'
import { drawCardsAhead } from '@/features/talk/companion'
import { findDisplayText, NO_RULES } from '@/shared/displayRules'
import { splitHtmlSegments } from '@/shared/messageText'
import type { ChatMessage } from '../records/message'
import { CARD_TEXT_COLOR, type MessageLook } from './MessageBody'

const MOST_CARDS = 40
/** The visible messages are rendered first. */
const PAUSE = 1500

function findCards(messages: readonly ChatMessage[], { displayRules = NO_RULES }: MessageLook): string[] {
  const cards: string[] = []
  for (const { role, content, hasReset } of messages) {
    // Checked between messages, so one with several cards can exceed the limit: 39 cards and three
    // more make 42.
    if (cards.length >= MOST_CARDS) break
    // Without display rules, a text that has no "<" can't contain a card. With rules, even plain
    // text may become HTML.
    if (hasReset || (displayRules.length === 0 && !content.includes('<'))) continue
    const text = findDisplayText(displayRules, content, role === 'user') ?? ''
    for (const segment of splitHtmlSegments(text)) if (segment.isHtml) cards.push(segment.text)
  }
  return cards
}

/** Renders the HTML cards of a chat in advance, before the user scrolls to them. */
export function useCardsAhead(
  box: RefObject<HTMLElement | null>,
  /** Newest first. */
  messages: readonly ChatMessage[],
  look: MessageLook,
  busy: boolean,
) {
  useEffect(() => {
    if (busy) return
    let stop: (() => void) | undefined
    const timer = setTimeout(() => {
      const texts = findCards(messages, look)
      const row = box.current?.querySelector('[data-testid=chat-message]')
      if (texts.length === 0 || !box.current || !row) return
      // `clientWidth` includes the padding, so the left one is taken off: 390 with a padding of 12
      // gives 378.
      const width = row.clientWidth - Number.parseFloat(getComputedStyle(row).paddingLeft)
      const scriptsAllowed = look.allowScript ?? false
      stop = drawCardsAhead(box.current, { texts, textColor: CARD_TEXT_COLOR, scriptsAllowed, width })
    }, PAUSE)
    // Before the pause is over there is only the timer to clear; later, `stop` ends drawing that
    // has begun.
    return () => {
      clearTimeout(timer)
      stop?.()
    }
  }, [box, messages, look, busy])
}
