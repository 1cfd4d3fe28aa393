import type { ReactNode } from 'react'
import { router } from '@/core/router'
import { IconButton } from './buttons'
import styles from './PageFrame.module.css'
import { ScrollArea, type ScrollAreaProps } from './scroll/ScrollArea'

export interface PageFrameProps extends Pick<ScrollAreaProps, 'onRefresh' | 'scrollRef'> {
  title?: ReactNode
  /** a smaller line below the title */
  subtitle?: ReactNode
  children: ReactNode
  /** buttons at the right end of the title row */
  actions?: ReactNode
  /** fixed below the scrolling body, above the keyboard and the safe area */
  footer?: ReactNode
  /** called instead of closing the page; `false` hides the button */
  onBack?: (() => void) | false
  /** the body fills the rest of the page and scrolls by itself (a long list, a chat) */
  fixed?: boolean
  className?: string
  testId?: string
}

/** The frame of a page without the title row, for pages with a header of their own. */
export const PageRoom = ({
  className,
  testId,
  children,
}: Pick<PageFrameProps, 'className' | 'testId' | 'children'>) => (
  <div className={className ? `${styles.page} ${className}` : styles.page} data-testid={testId}>
    {children}
  </div>
)

/** A page with a title row, a back button and a scrolling body. */
export function PageFrame(props: PageFrameProps) {
  const { title, subtitle, children, actions, footer, onBack, fixed, className, testId } = props
  const { onRefresh, scrollRef } = props
  const back = onBack === undefined ? () => void router.back() : onBack
  return (
    <PageRoom className={className} testId={testId}>
      <header className={styles.bar}>
        <div className={styles.start}>
          {back && <IconButton icon="arrow_back_ios_new" size={20} label="返回" onTap={back} />}
        </div>
        <h1 className={styles.title}>
          {title}
          {subtitle && <small>{subtitle}</small>}
        </h1>
        <div className={styles.end}>{actions}</div>
      </header>
      <main className={styles.body}>
        {fixed ? (
          children
        ) : (
          <ScrollArea className={footer ? undefined : styles.open} onRefresh={onRefresh} scrollRef={scrollRef}>
            {children}
          </ScrollArea>
        )}
      </main>
      {footer && <footer className={styles.footer}>{footer}</footer>}
    </PageRoom>
  )
}
