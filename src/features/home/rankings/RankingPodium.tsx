/*
 * Renders the top three entries of a ranking as cards with a heading that names the metric. The
 * board is passed down to each card, because it decides the metric name, the subtitle and what a
 * tap opens.
 */
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { MetricPill, RankAvatar } from './EntryPieces'
import { metricName, openerOf, subtitleOf } from './entryWords'
import styles from './RankingPodium.module.css'
import type { RankingBoard, RankingEntry } from './ranking'

interface RankingPodiumProps {
  board: RankingBoard
  /** the first three of the list, or fewer */
  entries: readonly RankingEntry[]
}

/** The first place is in the middle, a step higher. */
export function RankingPodium({ board, entries }: RankingPodiumProps) {
  // Places that the list doesn't fill are undefined here. Without a first entry, even the heading
  // is left out; with two entries, the cards are 2 and 1.
  const [first, second, third] = entries
  if (!first) return null
  // The cards are written in the order 2, 1, 3, which is also the order in which a screen reader
  // meets them.
  return (
    <section className={styles.podium}>
      <h2 className={styles.heading}>
        TOP 3<span className={styles.metric}>{metricName(board)}</span>
      </h2>
      <div className={styles.steps}>
        {second && <PodiumCard board={board} entry={second} place={2} />}
        <PodiumCard board={board} entry={first} place={1} />
        {third && <PodiumCard board={board} entry={third} place={3} />}
      </div>
    </section>
  )
}

interface PodiumCardProps {
  board: RankingBoard
  entry: RankingEntry
  place: 1 | 2 | 3
}

/**
 * `place` is more than a label: it sets the icon and the sizes, and it goes into `data-place` for
 * the stylesheet and into the test id.
 */
function PodiumCard({ board, entry, place }: PodiumCardProps) {
  const isChampion = place === 1
  return (
    <div className={styles.step} data-place={place}>
      <Tappable className={styles.card} onTap={openerOf(board, entry)} testId={`podium-${place}`}>
        <span className={styles.content}>
          <span className={styles.top}>
            <span className={styles.place}>{place}</span>
            <Icon name={isChampion ? 'emoji_events' : 'military_tech'} size={isChampion ? 22 : 18} />
          </span>
          <RankAvatar src={entry.avatarUrl} size={isChampion ? 68 : 56} />
          <span className={styles.name}>{entry.name}</span>
          <span className={styles.subtitle}>{subtitleOf(board, entry)}</span>
          <MetricPill name={metricName(board)} value={entry.value} isHighlighted={isChampion} />
        </span>
      </Tappable>
    </div>
  )
}
