import type { ReactNode } from 'react'
import { IconButton } from '@/ui/buttons'
import styles from './FilterSheet.module.css'

interface FilterSheetProps {
  title: string
  onClose: () => void
  /** always uses the maximum height, even with little content */
  tall?: boolean
  children: ReactNode
}

/** The frame of the filter sheets: handle, title and a close button. */
export const FilterSheet = ({ title, onClose, tall, children }: FilterSheetProps) => (
  <section className={styles.sheet} data-tall={tall || undefined}>
    <header data-sheet-handle>
      <span className={styles.handle} />
      <div className={styles.heading}>
        <h2 className={styles.title}>{title}</h2>
        <IconButton icon="close" label="关闭" size={20} color="var(--text-secondary)" onTap={onClose} />
      </div>
    </header>
    {children}
  </section>
)
