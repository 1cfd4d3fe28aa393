/*
 * Asks the user to confirm the price of a new game, in a sheet that shows the friends, the chosen
 * options and two buttons. The caller supplies the texts and awaits the answer. Nothing is paid
 * here: starting the game is left to the caller.
 */
import type { ReactNode } from 'react'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './confirmStart.module.css'
import { GameAvatar } from './GameAvatar'
import { showGameSheet } from './GameSheet'
import type { GameFriend } from './gameFriend'

interface StartQuestion {
  readonly accent: string
  readonly title: string
  readonly line: string
  /** The first five are shown. */
  readonly friends: readonly GameFriend[]
  /** what else was chosen */
  readonly children?: ReactNode
  /** "本次将扣除 100 能量" */
  readonly price: string
  /**
   * Follows the price in the same paragraph.
   */
  readonly note: string
  /**
   * Both the visible text of the paying button and its `label`.
   */
  readonly payLabel: string
}

/**
 * Further friends are cut off without a sign, so `line` or `children` must mention them if they
 * matter.
 */
const SHOWN_FRIENDS = 5

/** Says what a new game costs. Only a tap on the paying button answers true. */
export async function confirmStart({ accent, ...question }: StartQuestion): Promise<boolean> {
  // `accent` is split off because it goes to the sheet's options, while the rest fills the body.
  const { title, line, friends, children, price, note, payLabel } = question
  const answer = await showGameSheet<boolean>(
    ({ close }) => (
      <div className={styles.body}>
        <header className={styles.header}>
          <span className={styles.friends}>
            {friends.slice(0, SHOWN_FRIENDS).map((friend) => (
              <GameAvatar key={friend.agentId} friend={friend} size={52} />
            ))}
          </span>
          <h2>{title}</h2>
          <p>{line}</p>
        </header>
        {children}
        <div className={styles.price}>
          <Icon name="bolt" size={22} />
          <p>
            <strong>{price}</strong>
            {note}
          </p>
        </div>
        <div className={styles.buttons}>
          <ActionButton label="再想想" className={styles.no} onTap={() => close(false)}>
            再想想
          </ActionButton>
          <ActionButton label={payLabel} className={styles.yes} testId="start-pay" onTap={() => close(true)}>
            {payLabel}
          </ActionButton>
        </div>
      </div>
    ),
    { accent, careful: true, testId: 'confirm-start' },
  )
  // The sheet may end without either button, and then the answer needn't be a boolean. The strict
  // comparison turns everything but true into a refusal.
  return answer === true
}
