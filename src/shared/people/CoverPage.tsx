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
  /** keeps how far it was scrolled, for a part of a page that goes and comes back */
  place?: { top: number }
  className?: string
  testId: string
  coverTestId: string
}

/** How a person is shown: their picture or video across the page, and all else on a sheet that covers it. */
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
