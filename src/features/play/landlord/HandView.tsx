/*
 * Turns presses and swipes over the row of cards into selections. Each pointer position becomes a
 * place in the hand, the stroke reports places back, and the card at that place is toggled in the
 * table. The selection is kept by the table and not by this component, so other views of the same
 * table can follow it.
 */
import { type PointerEvent, useState } from 'react'
import { useHolder } from '@/core/holders'
import styles from './HandView.module.css'
import { createStroke, findCardAt } from './handStroke'
import type { LandlordTable } from './landlordTable'
import { cardLabel, PlayingCard } from './PlayingCard'

interface HandViewProps {
  /**
   * Must have the order and length of the table's `myHand`, because a place calculated from this
   * length is looked up there.
   */
  cards: readonly number[]
  table: LandlordTable
}

/** The user's cards, which can be selected by tapping them or by swiping over them. */
export function HandView({ cards, table }: HandViewProps) {
  const chosen = useHolder(table.chosen)
  const canAct = useHolder(table.canAct)
  // The stroke is created once, so its callback keeps the variables of the first render. It
  // therefore asks the table for the current hand and for `canAct` each time. Captured values
  // would be out of date after a move.
  const [stroke] = useState(() =>
    createStroke((place) => {
      const card = table.state.get().value?.myHand[place]
      if (card !== undefined && table.canAct.get()) table.toggle(card)
    }),
  )
  const follow = (event: PointerEvent<HTMLDivElement>) => {
    const { left, width } = event.currentTarget.getBoundingClientRect()
    stroke.touch(findCardAt(event.clientX - left, width, cards.length))
  }
  if (cards.length === 0) return <div className={styles.empty} />
  return (
    <div className={styles.room}>
      <div
        className={styles.hand}
        style={{ '--gaps': Math.max(cards.length - 1, 1) } as object}
        data-locked={canAct ? undefined : ''}
        data-testid="ddz-hand"
        onPointerDown={(event) => {
          // Ignores additional fingers and all mouse buttons except the main one.
          if (!event.isPrimary || event.button !== 0) return
          // The capture keeps the moves coming when the pointer leaves the hand. It also tells a
          // swipe from mere hovering, since moves without it are ignored.
          event.currentTarget.setPointerCapture(event.pointerId)
          stroke.begin()
          follow(event)
        }}
        onPointerMove={(event) => event.currentTarget.hasPointerCapture(event.pointerId) && follow(event)}
      >
        {cards.map((card) => (
          <button
            key={card}
            type="button"
            aria-label={cardLabel(card)}
            aria-pressed={chosen.has(card)}
            disabled={!canAct}
            // only for keyboards and screen readers, because pointer events handle all taps
            onClick={({ detail }) => detail === 0 && table.toggle(card)}
          >
            <PlayingCard card={card} width={54} isSelected={chosen.has(card)} />
          </button>
        ))}
      </div>
    </div>
  )
}
