/*
 * Draws a romance message as a small card with an icon, a title and one paragraph of words. The
 * state picks the color, icon and default title from one table, while the words depend on the
 * reply, the sender and the state.
 */
import type { CSSProperties } from 'react'
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './RomanceCard.module.css'

interface RomanceLook {
  readonly color: string
  readonly icon: IconName
  readonly title: string
}

/**
 * Used for a missing state and for each state that isn't a key of `LOOKS`. Keys match exactly, so
 * "accepted" gets this look too.
 */
const PENDING: RomanceLook = { color: '#e967a0', icon: 'favorite_border', title: '想和你缔结恋爱关系' }
const LOOKS: Readonly<Record<string, RomanceLook>> = {
  ACCEPTED: { color: '#ff5d8f', icon: 'favorite', title: '恋爱关系已缔结' },
  REJECTED: { color: '#9aa3af', icon: 'heart_broken', title: '这次邀请没有被接受' },
}

/**
 * A reply goes before the fixed sentences.
 */
function wordsOf({ isMine, romance }: MicroChatMessage): string {
  if (romance?.reply) return romance.reply
  if (isMine) return '这不是一句随口的话，等待对方认真回应。'
  return romance?.state === 'ACCEPTED'
    ? '从这一刻起，你们拥有了专属的情侣关系。'
    : '尊重对方的决定，关系仍会按原来的方式继续。'
}

/** A proposal to become a couple, or the answer to one. */
export function RomanceCard({ message }: { message: MicroChatMessage }) {
  const { romance, sendStatus } = message
  // A failed sending replaces only the title; color and icon still follow the state.
  const look = LOOKS[romance?.state ?? ''] ?? PENDING
  return (
    <div className={styles.card} style={{ '--tone': look.color } as CSSProperties}>
      <p className={styles.head}>
        <Icon name={look.icon} size={18} />
        <span className={styles.title}>
          {sendStatus === 'FAILED' ? '恋爱邀请暂未送达' : romance?.title || look.title}
        </span>
      </p>
      <p className={styles.words}>{wordsOf(message)}</p>
    </div>
  )
}
