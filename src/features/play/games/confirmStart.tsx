import type { ReactNode } from 'react'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './confirmStart.module.css'
import { GameAvatar } from './GameAvatar'
import { showGameSheet } from './GameSheet'
import type { GameFriend } from './gameFriend'

interface StartQuestion {
  readonly accent: string
  /** Above the title. */
  readonly caption?: string
  readonly title: string
  /** Below the title. */
  readonly line?: string
  /** Only the first five are shown. */
  readonly friends: readonly GameFriend[]
  /** the user's other choices */
  readonly children?: ReactNode
  /** For example "本次将扣除 100 能量". */
  readonly price: string
  readonly note: string
  readonly payLabel: string
  /** Both buttons are equally wide. Otherwise the paying one is wider, so that it can contain the price. */
  readonly isEven?: boolean
}

const SHOWN_FRIENDS = 5

/** Tells the user what a new game costs. Only returns true if they tap the paying button. */
export async function confirmStart({ accent, ...question }: StartQuestion): Promise<boolean> {
  const { caption, title, line, friends, children, price, note, payLabel, isEven } = question
  const answer = await showGameSheet<boolean>(
    ({ close }) => (
      <div className={styles.body}>
        <header className={styles.header} data-many={friends.length > 1 ? '' : undefined}>
          <div>
            {caption && <p>{caption}</p>}
            <h2>{title}</h2>
            {line && <p>{line}</p>}
          </div>
          <span className={styles.friends}>
            {friends.slice(0, SHOWN_FRIENDS).map((friend) => (
              <GameAvatar key={friend.agentId} friend={friend} size={52} />
            ))}
          </span>
        </header>
        {children}
        <div className={styles.price}>
          <Icon name="bolt" size={22} />
          <p>
            <strong>{price}</strong>
            {note}
          </p>
        </div>
        <div className={styles.buttons} data-even={isEven ? '' : undefined}>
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
  return answer === true
}
