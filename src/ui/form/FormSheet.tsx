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
  /** Set the color here, not on an element around the sheet, which would let it grow beyond the screen. */
  accent?: string
  /** Always uses the maximum height, for sheets whose content changes while they are open. */
  fills?: boolean
}

/** The content of a sheet with a small form, for `showAppSheet`. */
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
