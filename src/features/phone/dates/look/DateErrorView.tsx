import { apiErrorTextOr } from '@/core/api'
import { LoadErrorView } from '@/ui/states'
import styles from './pieces.module.css'

interface DateErrorViewProps {
  error: unknown
  fallback: string
  onRetry: () => void
}

/** On a card: over the pictures behind these pages its words would be hard to read. */
export const DateErrorView = ({ error, fallback, onRetry }: DateErrorViewProps) => (
  <div className={styles.failure}>
    <LoadErrorView icon="map" title={apiErrorTextOr(error, fallback)} color="var(--accent)" compact onRetry={onRetry} />
  </div>
)
