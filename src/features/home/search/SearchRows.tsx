/*
 * Draws one search result as a tappable card, in one form for agents and another for players. Both
 * take a record that has already been read from the service's answer and hold no state of their
 * own. A tap leads away from the search, and the player card also contains a follow label, which
 * takes its value from the follow state that other screens share. Because of `memo`, a row is not
 * rendered again while its parent passes the same record object.
 */
import { memo } from 'react'
import { router } from '@/core/router'
import { openAgentEntry } from '@/shared/agents'
import { AgentCardBadge } from '@/shared/agents/AgentCardBadge'
import { avatarPlaceholderColor } from '@/shared/avatars/avatarPlaceholderColor'
import { isDeletedUserName } from '@/shared/people/deletedUser'
import { useFollowing } from '@/shared/people/follow'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { formatCompactCount } from '@/ui/text/formatCompactCount'
import type { AgentResult, PlayerResult } from './records'
import styles from './SearchRows.module.css'

/**
 * `cardType` goes both to the badge and to `openAgentEntry`, and it may be undefined. The
 * introduction is cut after four lines, twice as many as on a player's card, and its element is
 * rendered even if the text is empty.
 */
export const SearchAgentRow = memo(({ agent }: { agent: AgentResult }) => (
  <Tappable
    className={styles.card}
    onTap={() => openAgentEntry(agent.id, agent.cardType)}
    testId={`search-agent-${agent.id}`}
  >
    <span className={styles.content}>
      <span className={styles.agentPicture}>
        <CachedImageView
          src={agent.avatarUrl}
          variant="thumb"
          style={{ background: avatarPlaceholderColor(agent.avatarUrl) }}
          errorView={<Icon name="smart_toy" size={24} className={styles.missing} />}
        />
        <i className={styles.online} />
      </span>
      <span className={styles.words}>
        <span className={styles.title}>
          <span className={styles.name}>{agent.name}</span>
          <AgentCardBadge cardType={agent.cardType} />
        </span>
        <span className={styles.introduction} style={{ WebkitLineClamp: 4 }}>
          {agent.introduction}
        </span>
        <span className={styles.numbers}>
          <span className={styles.count}>
            <Icon name="link" size={13} />
            {formatCompactCount(agent.connectCount)}
          </span>
        </span>
      </span>
    </span>
  </Tappable>
))

/**
 * A deleted user is recognised by the name alone. Such a row stays in the list, but without
 * `onTap`, so that it doesn't lead to an author page. An introduction that arrived as an empty
 * text is left out together with its element, so it takes no space.
 */
export const SearchPlayerRow = memo(({ player }: { player: PlayerResult }) => (
  <Tappable
    className={styles.card}
    onTap={isDeletedUserName(player.name) ? undefined : () => void router.push('/authorPage', player.id)}
    testId={`search-player-${player.id}`}
  >
    <span className={styles.content}>
      <CachedImageView
        src={player.avatarUrl}
        variant="thumb"
        width={50}
        height={50}
        className={styles.playerPicture}
        style={{ background: avatarPlaceholderColor(player.avatarUrl) }}
        errorView={<Icon name="person" size={24} className={styles.missing} />}
      />
      <span className={styles.words}>
        <span className={styles.name}>{player.name}</span>
        {player.introduction && (
          <span className={styles.introduction} style={{ WebkitLineClamp: 2 }}>
            {player.introduction}
          </span>
        )}
        <span className={styles.numbers}>
          <span className={styles.count}>
            <Icon name="people_alt" size={14} />
            {formatCompactCount(player.fanCount)}
          </span>
          <FollowLabel userId={player.id} />
        </span>
      </span>
    </span>
  </Tappable>
))

/** Search results don't contain whom the user follows, so this shows what other screens have loaded. */
function FollowLabel({ userId }: { userId: string }) {
  // As long as `following` isn't truthy, the label offers to follow, even if nobody has loaded the
  // real answer yet.
  const { following } = useFollowing(userId, false)
  // `|| undefined` removes the attribute. With plain `false`, React would write
  // `data-following="false"`, which a style rule for the mere attribute would still match. The
  // label has no handler of its own, so a tap on it counts as a tap on the card.
  return (
    <span className={styles.follow} data-following={following || undefined}>
      {following ? '已关注' : '关注'}
    </span>
  )
}
