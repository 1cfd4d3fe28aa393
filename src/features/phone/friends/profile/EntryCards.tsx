/*
 * Draws the cards on a profile that lead to other pages. `EntryCard` gives them a common layout,
 * with a picture in front, a title over a line of text, and an arrow. The cards for the space and
 * the comments fill it from the profile but leave the navigation to the caller through `onTap`.
 */
import type { ReactNode } from 'react'
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { STRANGER_LOOK } from '../pieces/strangerLook'
import styles from './EntryCards.module.css'
import type { FriendProfile } from './friendProfile'

interface EntryCardProps {
  title: string
  text: string
  onTap: () => void
  /** the icon or picture at the start of the card */
  children: ReactNode
}

/** A card on the profile that opens another page. */
export const EntryCard = ({ title, text, onTap, children }: EntryCardProps) => (
  <Tappable className={styles.card} onTap={onTap}>
    {children}
    <span className={styles.words}>
      <b>{title}</b>
      <span>{text}</span>
    </span>
    <Icon name="chevron_right" size={20} />
  </Tappable>
)

interface AgentEntryProps {
  profile: FriendProfile
  onTap: () => void
}

/**
 * `STRANGER_LOOK` is spread in so that an agent without an avatar looks the same here as in
 * `ProfileHero`.
 */
export const SpaceEntryCard = ({ profile: { name, avatarUrl }, onTap }: AgentEntryProps) => (
  <EntryCard title="澜汀空间" text={`查看 ${name} 的空间主页`} onTap={onTap}>
    <AgentAvatar src={avatarUrl} name={name} size={46} radius={15} {...STRANGER_LOOK} />
  </EntryCard>
)

/**
 * The badge shows counts up to 99 as they are: 99 stays 99, and 100 becomes 99+.
 */
export function CommentsEntryCard({ profile: { name, avatarUrl, commentCount }, onTap }: AgentEntryProps) {
  // One element serves as both placeholder and error view, so the picture's place looks the same
  // while loading and after a failure.
  const forum = (
    <span className={styles.forum}>
      <Icon name="forum" size={24} />
    </span>
  )
  return (
    <EntryCard title="评论区" text={`和其他人聊聊 ${name}`} onTap={onTap}>
      <span className={styles.comments}>
        <CachedImageView
          src={avatarUrl ?? ''}
          variant="thumb"
          width={46}
          height={46}
          style={{ borderRadius: 15 }}
          placeholder={forum}
          errorView={forum}
        />
        <em>{commentCount > 99 ? '99+' : commentCount}</em>
      </span>
    </EntryCard>
  )
}
