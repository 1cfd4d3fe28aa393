/*
 * Shows one board with a switch between its daily and its monthly list. The chosen period is local
 * state. Together with the board it forms the key that both picks the list from `lists` and names
 * the cross-fade, so the two change in the same render.
 */
import { useState } from 'react'
import type { PagedHolder } from '@/core/pagedHolder'
import { CrossFade } from '@/ui/CrossFade'
import styles from './RankingBoardView.module.css'
import { RankingList } from './RankingList'
import {
  type RankingBoard,
  type RankingEntry,
  type RankingListKey,
  type RankingPeriod,
  rankingKeyText,
} from './ranking'

interface RankingBoardViewProps {
  board: RankingBoard
  lists: { of(key: RankingListKey): PagedHolder<RankingEntry> }
}

export function RankingBoardView({ board, lists }: RankingBoardViewProps) {
  const [period, setPeriod] = useState<RankingPeriod>('daily')
  // This object is new in every render, so nothing may depend on its identity. As text, the key is
  // for example rank_recharge_daily.
  const key = { board, period }
  return (
    <>
      <RankingPeriodSwitch period={period} onChange={setPeriod} />
      <CrossFade name={rankingKeyText(key)} ms={180}>
        <RankingList board={board} list={lists.of(key)} />
      </CrossFade>
    </>
  )
}

const periods: readonly { period: RankingPeriod; label: string }[] = [
  { period: 'daily', label: '日榜' },
  { period: 'monthly', label: '月榜' },
]

interface RankingPeriodSwitchProps {
  period: RankingPeriod
  onChange: (period: RankingPeriod) => void
}

const RankingPeriodSwitch = ({ period: current, onChange }: RankingPeriodSwitchProps) => (
  <div className={styles.periods}>
    {periods.map(({ period, label }) => (
      <button
        key={period}
        type="button"
        className={styles.period}
        aria-pressed={period === current}
        onClick={() => onChange(period)}
      >
        {label}
      </button>
    ))}
  </div>
)
