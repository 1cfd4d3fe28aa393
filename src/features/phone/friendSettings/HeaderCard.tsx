/*
 * Shows the agent's avatar, name and introduction at the top of the settings, and doubles as the
 * retry button for loading the chat. While loading, the card can't be tapped and shows
 * placeholders; after an error, a tap loads again, and otherwise it opens the profile.
 */
import { useHolder } from '@/core/holders'
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { Tappable } from '@/ui/buttons'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { Icon } from '@/ui/Icon'
import { useNetworkReturn } from '@/ui/useNetworkReturn'
import { nameOf, wornAvatars } from './friendChat'
import type { FriendSettings } from './friendSettings'
import styles from './HeaderCard.module.css'

/** The agent. A tap opens its profile. */
export function HeaderCard({ settings }: { settings: FriendSettings }) {
  const { chat, loading, error } = useHolder(settings.state)
  // In an active romance this is the agent's couple avatar if there is one, and otherwise the
  // agent's ordinary avatar.
  const avatar = wornAvatars(chat).agent
  // Loads again when the network is back, but only after an error, so a chat that loaded well
  // isn't fetched anew.
  useNetworkReturn(() => error && void settings.load())
  return (
    <Tappable
      className={styles.card}
      testId="friend-settings-header"
      onTap={loading ? undefined : () => void (error ? settings.load() : settings.openProfile())}
    >
      <AgentAvatar src={avatar} name="" size={60} radius={16} color="var(--phone-grey-strong)" icon="person" />
      {loading ? (
        <span className={styles.words} role="status" aria-label="加载中">
          <SkeletonBox width="52%" height={17} />
          <SkeletonBox width="78%" height={13} />
        </span>
      ) : (
        <span className={styles.words} data-failed={error ? '' : undefined}>
          <strong className={styles.name}>{error ? '加载失败，点击重试' : nameOf(chat)}</strong>
          <span className={styles.subtitle}>
            {error ?? (nameOf(chat) === chat.ownName ? chat.introduction : `原名：${chat.ownName}`)}
          </span>
        </span>
      )}
      {!loading && <Icon name={error ? 'refresh' : 'chevron_right'} size={22} className={styles.end} />}
    </Tappable>
  )
}
