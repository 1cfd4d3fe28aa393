import { apiErrorTextOr } from '@/core/api'
import { LoadErrorView } from '@/ui/states'
import styles from './pieces.module.css'

interface DateErrorViewProps {
  error: unknown
  fallback: string
  onRetry: () => void
}

/** Shown on a card, because the text would be hard to read on the background picture. */
export const DateErrorView = ({ error, fallback, onRetry }: DateErrorViewProps) => (
  <div className={styles.failure}>
    <LoadErrorView icon="map" title={apiErrorTextOr(error, fallback)} color="var(--accent)" compact onRetry={onRetry} />
  </div>
)
