import type { ReactNode } from 'react'
import { accentStyle } from '@/ui/accent'
import { Icon, type IconName } from '@/ui/Icon'
import { closeKeyboardOnDrag } from './closeKeyboardOnDrag'
import { FormIconButton } from './FormButtons'
import styles from './FormSheet.module.css'

interface FormSheetProps {
  title: string
  subtitle?: string
  icon?: IconName
  onClose: () => void
  children: ReactNode
  /** usually a `FormMainButton` */
  footer?: ReactNode
  testId?: string
  /** In place of an element around the sheet, which would let it grow past the screen. */
  accent?: string
  /** As high as a sheet may be, whatever it holds: for one whose content changes under the finger. */
  fills?: boolean
}

/** What `showAppSheet` shows for a small form of its own. */
export function FormSheet(props: FormSheetProps) {
  const { title, subtitle, icon, onClose, children, footer, testId, accent, fills } = props
  return (
    <section
      className={styles.sheet}
      style={accentStyle(accent)}
      data-fills={fills ? '' : undefined}
      data-testid={testId}
    >
      <div data-sheet-handle className={styles.top}>
        <span className={styles.grip} />
        <header className={styles.head}>
          {icon && <Icon name={icon} size={19} color="var(--accent)" className={styles.icon} />}
          <div className={styles.words}>
            <h2 className={styles.title}>{title}</h2>
            {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
          </div>
          <FormIconButton icon="close" label="关闭" onTap={onClose} />
        </header>
      </div>
      <div className={styles.body} {...closeKeyboardOnDrag}>
        {children}
      </div>
      {footer ? <footer className={styles.footer}>{footer}</footer> : <div className={styles.room} />}
    </section>
  )
}
