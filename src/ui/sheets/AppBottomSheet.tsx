import type { CSSProperties, ReactNode } from 'react'
import styles from './AppBottomSheet.module.css'

export interface AppBottomSheetProps {
  children: ReactNode
  title?: string
  /** a second line, shown only under a title */
  subtitle?: string
  /** has a margin to the screen's edges, and four rounded corners */
  floating?: boolean
  /** the padding of the content, as in CSS */
  padding?: string
  /** The main buttons. They stay visible below the scrolling content. */
  footer?: ReactNode
  /** for colors of its own */
  className?: string
  testId?: string
}

/** The frame of the app's sheets: a handle, an optional heading, and a body that scrolls when it must. */
export function AppBottomSheet(props: AppBottomSheetProps) {
  const { children, title, subtitle, floating, padding = '0 20px 16px', footer, className = '', testId } = props
  return (
    <section
      className={`${styles.sheet} ${className}`}
      style={{ '--padding': padding } as CSSProperties}
      data-floating={floating ? '' : undefined}
      data-testid={testId}
    >
      <div className={styles.top} data-sheet-handle>
        <span className={styles.handle} />
        {title && (
          <header className={styles.header}>
            <h2 className={styles.title}>{title}</h2>
            {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
          </header>
        )}
      </div>
      <div className={styles.body}>{children}</div>
      {footer && <footer className={styles.footer}>{footer}</footer>}
    </section>
  )
}
