/*
 * Draws the head of a profile from the values in `FriendProfile`, with the avatar, names and id in
 * a row below an optional cover.
 */
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { STRANGER_LOOK } from '../pieces/strangerLook'
import type { FriendProfile } from './friendProfile'
import styles from './ProfileHero.module.css'

/**
 * Without a cover its whole box is left out, so no empty frame remains. An empty id turns the chip
 * into a plain AI label instead of an ID with nothing after it.
 */
export const ProfileHero = ({ profile }: { profile: FriendProfile }) => (
  <header className={styles.hero} data-testid="sim-qq-profile-hero">
    {profile.coverUrl && (
      <div className={styles.cover}>
        <CachedImageView src={profile.coverUrl} eager />
      </div>
    )}
    <div className={styles.row}>
      <span className={styles.frame}>
        <AgentAvatar src={profile.avatarUrl} name={profile.name} size={80} radius={24} {...STRANGER_LOOK} />
      </span>
      <div className={styles.names}>
        <h1>{profile.name}</h1>
        <p>{profile.subtitle}</p>
        <span className={styles.chip}>
          <Icon name="badge" size={14} />
          <span>{profile.agentId ? `ID ${profile.agentId}` : 'AI'}</span>
        </span>
      </div>
    </div>
  </header>
)
