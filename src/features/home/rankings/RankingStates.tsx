/*
 * Provides what a ranking shows besides its entries: grey blocks for the first load, a message
 * with a retry button, and a banner for refreshes. The banner stays in the document and is hidden
 * by attributes, while its spinner is mounted just for the time it is shown.
 */
import type { CSSProperties } from 'react'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { useNetworkReturn } from '@/ui/useNetworkReturn'
import styles from './RankingStates.module.css'

/**
 * Sizes come in as numbers, which React writes as pixels.
 */
const Block = ({ height, radius }: { height: number; radius: number }) => (
  <div className={styles.block} style={{ height, borderRadius: radius } as CSSProperties} />
)

/** The podium and the first rows, as grey blocks. */
export const RankingSkeleton = () => (
  <div className={styles.skeleton} role="progressbar" aria-label="正在加载榜单">
    <Block height={230} radius={24} />
    <div className={styles.pair}>
      <Block height={178} radius={20} />
      <Block height={178} radius={20} />
    </div>
    {[1, 2, 3, 4, 5].map((row) => (
      <Block key={row} height={82} radius={20} />
    ))}
  </div>
)

interface RankingLoadErrorProps {
  title: string
  message: string
  onRetry: () => void
}

export function RankingLoadError({ title, message, onRetry }: RankingLoadErrorProps) {
  // The same callback serves the button and this hook, so it must be able to run without a tap.
  // RankingList uses this view for an empty ranking too, not just for a failed one.
  useNetworkReturn(onRetry)
  return (
    <section className={styles.failed} data-testid="ranking-load-error">
      <span className={styles.emblem}>
        <Icon name="leaderboard" size={30} />
      </span>
      <h2 className={styles.title}>{title}</h2>
      <p className={styles.message}>{message}</p>
      <button type="button" className={styles.retry} onClick={onRetry}>
        重新加载
      </button>
    </section>
  )
}

/** Shown above the old list while a newer one is loading. */
export const RankingRefreshBanner = ({ isShown }: { isShown: boolean }) => (
  <div className={styles.banner} data-shown={isShown || undefined} aria-hidden={!isShown}>
    <div>
      <p>
        {isShown && <Spinner size={14} />}
        正在刷新榜单...
      </p>
    </div>
  </div>
)
