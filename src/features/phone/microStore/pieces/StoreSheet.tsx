import type { ReactNode } from 'react'
import { IconButton } from '@/ui/buttons'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { Icon, type IconName } from '@/ui/Icon'
import look from '../storeLook.module.css'
import { ProductPicture } from './ProductPicture'
import styles from './StoreSheet.module.css'

interface StoreSheetProps {
  /** The product's picture, shown in the header. */
  picture: string
  title: string
  /** Shown below the title. */
  details: ReactNode
  children: ReactNode
  footer?: ReactNode
  /** Size of the picture: "large" if the sheet is mainly about it. */
  size?: 'middle' | 'large'
  onClose: () => void
  testId: string
}

/** A card between the header and the button. */
export const SheetSection = ({ icon, title, children }: { icon: IconName; title: string; children: ReactNode }) => (
  <section className={styles.section}>
    <h3>
      <Icon name={icon} size={18} />
      {title}
    </h3>
    {children}
  </section>
)

/** A sheet about a product or an order. Its header and button stay visible while the rest scrolls. */
export const StoreSheet = ({ picture, title, details, children, footer, size, onClose, testId }: StoreSheetProps) => (
  <section className={`${look.store} ${styles.sheet}`} data-testid={testId}>
    <header className={styles.head} data-sheet-handle data-size={size}>
      <span className={styles.picture}>
        <ProductPicture src={picture} small />
      </span>
      <div className={styles.words}>
        <h2>{title}</h2>
        <div>{details}</div>
      </div>
      <IconButton icon="close" size={20} color="var(--text-secondary)" label="关闭" onTap={onClose} />
    </header>
    <div className={styles.body} {...closeKeyboardOnDrag}>
      {children}
    </div>
    {footer && <footer className={styles.footer}>{footer}</footer>}
  </section>
)
