/*
 * Renders the framed picture and the labelled value that podium cards and ranking rows have in
 * common, so both places shorten numbers in the same way.
 */
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './EntryPieces.module.css'
import { formatRankValue } from './ranking'

/** A picture in a thin ring. */
export const RankAvatar = ({ src, size }: { src: string; size: number }) => (
  <span className={styles.avatar} style={{ width: size, height: size }}>
    <CachedImageView
      src={src}
      variant="thumb"
      className={styles.picture}
      errorView={<Icon name="person" size={Math.round(size * 0.46)} className={styles.missing} />}
    />
  </span>
)

interface MetricPillProps {
  name: string
  value: number
  isHighlighted?: boolean
}

/**
 * `isHighlighted || undefined` drops the attribute when the flag is false. React would otherwise
 * write the text "false", which a selector for the bare attribute still matches.
 */
export const MetricPill = ({ name, value, isHighlighted }: MetricPillProps) => (
  <span className={styles.metric} data-highlighted={isHighlighted || undefined}>
    <span className={styles.metricName}>{name}</span>
    <span className={styles.value}>{formatRankValue(value)}</span>
  </span>
)
