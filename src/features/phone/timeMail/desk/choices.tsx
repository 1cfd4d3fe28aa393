/*
 * Draws what can be chosen at the writing desk: recipients, papers, stamps and delivery times.
 * Each component builds its own content and leaves the button, its radio role and the tap to
 * `Choice`. None of them remembers a selection: the caller passes `isSelected` and changes its
 * draft in `onTap`.
 */
import type { CSSProperties, ReactNode } from 'react'
import { Icon } from '@/ui/Icon'
import { DELIVERIES, type DeliveryCode } from '../deliveries'
import { paperLook } from '../look/papers'
import { TimeMailAvatar } from '../look/pieces'
import { TimeMailStamp } from '../look/TimeMailStamp'
import type { TimeMailFriend, TimeMailItem } from '../postOffice'
import styles from './choices.module.css'

interface ChoiceProps {
  isSelected: boolean
  onTap: () => void
}

/**
 * What isn't taken out by `Choice` ends up on the button, so the data attributes have to be listed
 * here to be accepted.
 */
interface CardProps extends ChoiceProps {
  className: string | undefined
  style?: CSSProperties
  children: ReactNode
  'data-paper'?: string
  'data-testid'?: string
}

/**
 * `className` is taken out of the rest, because the spread at the end would otherwise replace the
 * joined classes.
 */
const Choice = ({ isSelected, onTap, className, ...card }: CardProps) => (
  // biome-ignore lint/a11y/useSemanticElements: a radio input can't contain other elements
  <button
    type="button"
    role="radio"
    aria-checked={isSelected}
    className={`${styles.choice} ${className}`}
    onClick={onTap}
    {...card}
  />
)

export const RecipientChoice = ({ friend, ...choice }: ChoiceProps & { friend: TimeMailFriend }) => (
  <Choice {...choice} className={styles.recipient} data-testid={`recipient-${friend.id}`}>
    <TimeMailAvatar src={friend.avatarUrl} size={45} />
    <b>{friend.name}</b>
  </Choice>
)

/**
 * Ownership comes before the cost: an owned paper is shown as bought even if it has a price.
 * Otherwise a cost of 0 is shown as free, and a cost of 5 with `each` set to "/次" as "5能量/次".
 * Owned and free items both get `data-free`.
 */
function Price({ cost, isOwned = false, each = '' }: { cost: number; isOwned?: boolean; each?: string }) {
  const isFree = isOwned || cost < 1
  return (
    <small className={styles.price} data-free={isFree ? '' : undefined}>
      {isOwned ? '已买断' : isFree ? '免费' : `${cost}能量${each}`}
    </small>
  )
}

/**
 * The look of a paper brings a class of its own, which is joined with the one for the layout. The
 * rest of the look goes to `Choice` unchanged.
 */
export function PaperChoice({ paper, isSelected, onTap }: ChoiceProps & { paper: TimeMailItem }) {
  const { className, ...look } = paperLook(paper.code)
  return (
    <Choice isSelected={isSelected} onTap={onTap} className={`${className} ${styles.paper}`} {...look}>
      <span className={styles.paperName}>
        <Icon
          name={isSelected ? 'check_circle' : 'radio_button_unchecked'}
          size={16}
          color={isSelected ? 'var(--accent)' : 'var(--text-secondary)'}
        />
        <b>{paper.name}</b>
      </span>
      <span className={styles.description}>{paper.description}</span>
      <Price cost={paper.energyCost} isOwned={paper.isOwned} />
    </Choice>
  )
}

/**
 * Passes no `isOwned`, because a stamp is paid for with each letter and can't be bought for good.
 */
export const StampChoice = ({ stamp, ...choice }: ChoiceProps & { stamp: TimeMailItem }) => (
  <Choice {...choice} className={styles.stamp}>
    <TimeMailStamp code={stamp.code} size={40} isSelected={choice.isSelected} />
    <span>
      <b>{stamp.name}</b>
      <Price cost={stamp.energyCost} each="/次" />
    </span>
  </Choice>
)

/**
 * The hint is fixed text and isn't derived from `moment`, so a different hour has to be changed in
 * both places in `DELIVERIES`.
 */
export function DeliveryChoice({ code, ...choice }: ChoiceProps & { code: DeliveryCode }) {
  const { label, hint, icon } = DELIVERIES[code]
  return (
    <Choice {...choice} className={styles.delivery} data-testid={`delivery-${code}`}>
      <Icon name={icon} size={18} />
      <span>
        <b>{label}</b>
        <small>{hint}</small>
      </span>
    </Choice>
  )
}
