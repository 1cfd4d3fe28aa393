/*
 * Provides the parts around the ranking: a header that leads to the agent, the card with the
 * user's own rank, and a skeleton for the first load. Header and skeleton share the backdrop, the
 * picture and the header style, so the top of the page keeps its look when the board arrives. The
 * skeleton takes name and picture from the agent that the page was opened with, the header from
 * the loaded board.
 */
import { router } from '@/core/router'
import type { LeaderboardAgent } from '@/shared/records/references'
import { Tappable } from '@/ui/buttons'
import { HatchedHeaderPainter } from '@/ui/decorations/hatchedBackdrops'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { Icon } from '@/ui/Icon'
import { CircularAvatar } from '@/ui/media/CircularAvatar'
import { groupThousands } from '@/ui/text/groupThousands'
import type { ActivityBoard } from './activityBoard'
import styles from './BoardPieces.module.css'

const AgentPicture = ({ src }: { src: string }) => (
  <span className={styles.picture}>
    <CircularAvatar picture={src} radius={34} />
  </span>
)

/**
 * The id comes separately, while everything that is shown is read from the board.
 */
export function BoardHeader({ board, agentId }: { board: ActivityBoard; agentId: string }) {
  return (
    <Tappable
      className={styles.header}
      label={`查看${board.agentName}的资料`}
      onTap={() => void router.push('/modelInfo', agentId)}
    >
      <HatchedHeaderPainter />
      <AgentPicture src={board.agentAvatarUrl} />
      <span className={styles.words}>
        <span className={styles.label}>ACTIVITY ARCHIVE</span>
        <span className={styles.name}>{board.agentName}</span>
        <span className={styles.count}>
          <Icon name="groups" size={16} />
          {groupThousands(board.contributors)} 位贡献者
        </span>
      </span>
    </Tappable>
  )
}

/** Users see their own rank even if it is hidden from others. */
export function OwnRankCard({ board }: { board: ActivityBoard }) {
  // Rank and activity are independent: someone without a rank still sees their activity value.
  const { ownRank, ownActivity, isOwnRankPublic } = board
  // The privacy setting is looked at first. With rank 12 and a hidden rank, the text says that it
  // is hidden, while #12 still appears beside it. Only a public rank tells apart whether the user
  // is on the board.
  const state = isOwnRankPublic ? (ownRank ? '累计活跃贡献' : '暂未上榜') : '已按你的设置隐藏'
  return (
    <section className={styles.own} aria-label="我的排名">
      <span className={styles.emblem}>
        <Icon name="person_pin" size={22} />
      </span>
      <span className={styles.words}>
        <b>我的排名</b>
        <span className={styles.state}>{state}</span>
      </span>
      {ownRank !== undefined && <b className={styles.rank}>#{ownRank}</b>}
      <span className={styles.value}>
        <b>{groupThousands(ownActivity)}</b>
        活跃值
      </span>
    </section>
  )
}

/** Shows the agent's name and picture, which are already known, with placeholders for the rest. */
export const BoardSkeleton = ({ agent }: { agent: LeaderboardAgent }) => (
  <div role="progressbar" aria-label="正在加载榜单">
    <div className={styles.header}>
      <HatchedHeaderPainter />
      <AgentPicture src={agent.avatarUrl} />
      <span className={styles.words}>
        <span className={styles.name}>{agent.name || '活跃贡献榜'}</span>
        <SkeletonBox width={130} height={14} />
      </span>
    </div>
    <div className={styles.steps}>
      {[126, 174, 108].map((height) => (
        <SkeletonBox key={height} height={height} cornerRadius={16} />
      ))}
    </div>
    <div className={styles.rows}>
      {[1, 2, 3, 4].map((row) => (
        <SkeletonBox key={row} height={68} cornerRadius={16} />
      ))}
    </div>
  </div>
)
