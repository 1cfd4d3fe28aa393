import type { ReactNode, RefObject } from 'react'
import { LoopingBackgroundVideo } from '@/ui/media/LoopingBackgroundVideo'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import styles from './CoverPage.module.css'

interface CoverPageProps {
  pictureUrl: string
  videoUrl: string
  /** on the sheet that slides over the picture */
  children: ReactNode
  /** buttons and bars over everything */
  bars?: ReactNode
  scrollRef?: RefObject<HTMLDivElement | null>
  /** stores the scroll position, for a part of a page that is removed and shown again */
  place?: { top: number }
  className?: string
  testId: string
  coverTestId: string
}

/**
 * The layout of a person's page: their picture or video in the background, and a sheet with the content that scrolls
 * over it.
 */
export function CoverPage(props: CoverPageProps) {
  const { pictureUrl, videoUrl, children, bars, scrollRef, place, className, testId, coverTestId } = props
  return (
    <div className={className ? `${styles.page} ${className}` : styles.page}>
      <div className={styles.cover}>
        <LoopingBackgroundVideo coverUrl={pictureUrl} videoUrl={videoUrl} testId={coverTestId} />
      </div>
      <ScrollArea scrollRef={scrollRef} place={place} className={styles.scroller} testId={testId}>
        <div className={styles.gap} />
        <div className={styles.sheet}>{children}</div>
      </ScrollArea>
      {bars}
    </div>
  )
}
