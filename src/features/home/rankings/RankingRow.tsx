/*
 * Renders one entry below the podium, with its rank, picture, words and metric. RankingList starts
 * these rows at rank 4, so `data-top` marks ranks 4 to 10 there.
 */
import { memo } from 'react'
import { Tappable } from '@/ui/buttons'
import { MetricPill, RankAvatar } from './EntryPieces'
import { metricName, openerOf, subtitleOf } from './entryWords'
import styles from './RankingRow.module.css'
import type { RankingBoard, RankingEntry } from './ranking'

interface RankingRowProps {
  board: RankingBoard
  entry: RankingEntry
  /** The position in the whole list, from 1. */
  rank: number
}

/**
 * `memo` skips a row whose board, entry and rank are unchanged. This helps when a page is
 * appended, as long as the earlier entries remain the same objects.
 */
export const RankingRow = memo(({ board, entry, rank }: RankingRowProps) => (
  <Tappable className={styles.row} onTap={openerOf(board, entry)} testId={`ranking-row-${rank}`}>
    <span className={styles.content}>
      <span className={styles.badge} data-top={rank <= 10 || undefined}>
        {rank}
      </span>
      <RankAvatar src={entry.avatarUrl} size={48} />
      <span className={styles.words}>
        <span className={styles.name}>{entry.name}</span>
        <span className={styles.subtitle}>{subtitleOf(board, entry)}</span>
      </span>
      <MetricPill name={metricName(board)} value={entry.value} />
    </span>
  </Tappable>
))
