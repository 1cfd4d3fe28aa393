/*
 * Shows the menu row that leads to the creator rewards. Only a user with agents gets the variant
 * that reads the rewards and words its texts by their state; for others the texts are fixed. Both
 * variants end in the same row, which opens the page.
 */
import { useLoaded } from '@/core/holders'
import { router, usePage } from '@/core/router'
import { creatorRewards } from '@/features/money/earnings'
import { Icon } from '@/ui/Icon'
import { MenuRow } from '@/ui/MenuRows'
import { Spinner } from '@/ui/Spinner'
import styles from './RechargeRow.module.css'

/** Opens the user's earnings as an author. */
export const CreatorRewardRow = ({ hasAgents }: { hasAgents: boolean }) =>
  hasAgents ? (
    <KnownRewards />
  ) : (
    <RewardRow hasAgents={false} subtitle="创建智能体后，符合条件的聊天将参与结算" end="了解规则" />
  )

/**
 * A component of its own because hooks can't be called conditionally: the rewards are read only
 * where this is rendered.
 */
function KnownRewards() {
  const { value, error, loading } = useLoaded(creatorRewards)
  const hasFailed = Boolean(error)
  // Here a known value wins over an error, but in `end` the error wins. So after a failed refresh,
  // the normal subtitle stands beside "去查看".
  const subtitle = value
    ? '基于符合条件的聊天数据计算 · 每日自动结算'
    : hasFailed
      ? '状态暂未同步，点击仍可查看'
      : '正在同步每日结算状态'
  const end = hasFailed ? '去查看' : value?.hasUnsettledActivity ? '待结算' : '查看明细'
  return <RewardRow hasAgents subtitle={subtitle} end={loading ? undefined : end} />
}

interface RewardRowProps {
  hasAgents: boolean
  subtitle: string
  /** undefined while loading */
  end: string | undefined
}

function RewardRow({ hasAgents, subtitle, end }: RewardRowProps) {
  const page = usePage()
  const open = async () => {
    await router.push('/creatorRewards', hasAgents)
    // The page may have been closed during the wait, and then nobody needs fresh rewards.
    if (hasAgents && page.alive) void creatorRewards.refresh()
  }
  return (
    <MenuRow
      icon="paid"
      title="创作者收益"
      subtitle={subtitle}
      testId="profile-creator-reward-entry"
      end={
        <span className={styles.end}>
          {end ?? <Spinner size={16} />}
          <Icon name="chevron_right" size={20} />
        </span>
      }
      onTap={() => void open()}
    />
  )
}
