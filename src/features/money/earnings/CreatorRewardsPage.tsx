/*
 * Shows what a creator has earned from chats: the settled total, the state of today's data and the
 * recent settlements. The page loads a summary and picks one of four views: loading, an error with
 * a retry, an invitation for users who don't take part yet, or the figures. When a reload fails,
 * the old figures stay and a banner appears above them.
 */
import type { CSSProperties } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { asyncHolder, useHolder, useLoaded } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { ownAgents } from '@/shared/agents'
import { IconButton, PrimaryButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { type CreatorRewardSummary, fetchCreatorRewards, hasRewardHistory } from './api'
import styles from './CreatorRewardsPage.module.css'

const GREEN = 'var(--mint)'

/** `ownsAgent` is undefined if the opener doesn't know. The user can also create a first agent from this page. */
export default function CreatorRewardsPage({ ownsAgent }: { ownsAgent: boolean | undefined }) {
  // The holder is kept for the page, so drawing again doesn't start another load.
  const rewards = usePageHolder(() => asyncHolder(fetchCreatorRewards))
  const { value, loading, error } = useLoaded(rewards)
  // Until the agents are loaded, the list counts as empty. It is watched because `ownsAgent` was
  // fixed when the page was opened and may be out of date.
  const { value: agents = [] } = useHolder(ownAgents.state)
  const refresh = () => void rewards.refresh()
  const draw = () => {
    // The value is tested before the error. That way a failed reload can't replace figures that
    // are already there.
    if (!value)
      return loading ? (
        <div data-testid="creator-reward-loading" className={styles.fill}>
          <LoadingView />
        </div>
      ) : (
        <LoadErrorView
          message={apiErrorTextOr(error, '收益数据加载失败')}
          onRetry={refresh}
          testId="creator-reward-error"
        />
      )
    // All three conditions are needed. If the opener doesn't know, the figures are shown even if
    // they are all 0, and a user without agents who once earned 35 energy still sees that history.
    if (ownsAgent === false && agents.length === 0 && !hasRewardHistory(value)) return <NotParticipating />
    return (
      <div className={styles.page}>
        {Boolean(error) && <RefreshFailedBanner onRetry={refresh} />}
        <Rewards summary={value} />
      </div>
    )
  }
  // The button is off during a load, so tapping it can't start a second one. The frame gets
  // `rewards.refresh` itself and with it the promise, which `refresh` drops.
  return (
    <PageFrame
      title="创作者收益"
      actions={<IconButton icon="refresh" size={22} label="刷新" onTap={loading ? undefined : refresh} />}
      onRefresh={rewards.refresh}
    >
      {draw()}
    </PageFrame>
  )
}

/**
 * The page leaves this view without a reload of the earnings as soon as `ownAgents` holds an
 * agent.
 */
const NotParticipating = () => (
  <section className={styles.none} data-testid="creator-reward-not-participating">
    <Icon name="smart_toy_outlined" size={56} color={GREEN} />
    <h2>还没有可参与结算的智能体</h2>
    <p>创建智能体后，实际消耗付费能量的聊天会自动纳入每日结算。</p>
    <PrimaryButton
      label="前往创作中心"
      icon="auto_awesome"
      color="#2fae86"
      onTap={() => void router.push('/creatorCenter')}
    />
  </section>
)

/**
 * `hasUnsettledActivity` drives both the line under the total and the second tile, so the two
 * agree. The first tile depends on `hasTodayActivity` alone.
 */
function Rewards({ summary }: { summary: CreatorRewardSummary }) {
  const { totalRewardEnergy, hasTodayActivity, hasUnsettledActivity, recentSettlements } = summary
  return (
    <>
      <section className={styles.total}>
        <p>
          <Icon name="account_balance_wallet" size={17} color={GREEN} />
          累计已结算
        </p>
        <p className={styles.sum}>
          <strong>{totalRewardEnergy}</strong> 能量
        </p>
        <p>{hasUnsettledActivity ? '今日收益将在后续日结中处理' : '当前没有待处理的日结数据'}</p>
      </section>
      <h2 className={styles.heading}>收益状态</h2>
      <div className={styles.tiles}>
        <StatusTile
          icon="forum"
          color="#8ab8ff"
          value={hasTodayActivity ? '已纳入' : '暂无'}
          caption="今日聊天数据 · 动态统计"
        />
        <StatusTile
          icon="schedule"
          color="var(--gold)"
          value={hasUnsettledActivity ? '待结算' : '已完成'}
          caption="结算状态 · 每日自动结算"
        />
      </div>
      <p className={styles.rules}>
        <Icon name="info_outlined" size={17} />
        创作者收益会基于用户实际消耗的付费能量计算，收益按日结算并自动发放到能量账户。每天聊天收益最多 2000
        能量（礼物等其他收入不计入这个上限）。
      </p>
      <h2 className={styles.heading}>最近结算</h2>
      {recentSettlements.length > 0 ? (
        <ul className={styles.settlements}>
          {recentSettlements.map(({ date, rewardEnergy }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: dates may repeat or be missing, and rows have no state
            <li key={`${date} ${place}`}>
              <Icon name="account_balance_wallet" size={20} color={GREEN} />
              <span>
                {date}
                <small>创作者聊天收益已到账</small>
              </span>
              <strong>+{rewardEnergy}</strong>
            </li>
          ))}
        </ul>
      ) : (
        <div className={styles.nothing}>
          <Icon name="receipt_long_outlined" size={26} />
          暂无已结算收益
        </div>
      )}
    </>
  )
}

/**
 * The colour is also passed as the CSS variable `--tone` for the style sheet. The cast is needed
 * because `CSSProperties` has no custom properties.
 */
const StatusTile = (props: { icon: IconName; color: string; value: string; caption: string }) => (
  <section className={styles.tile} style={{ '--tone': props.color } as CSSProperties}>
    <Icon name={props.icon} size={22} color={props.color} />
    <strong>{props.value}</strong>
    <small>{props.caption}</small>
  </section>
)
