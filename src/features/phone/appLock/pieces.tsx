import type { ReactNode } from 'react'
import { Icon } from '@/ui/Icon'
import styles from './pieces.module.css'

/** Explains app lock at the top of its pages. */
export const AppLockIntro = ({ title, chip, children }: { title: string; chip?: string; children: ReactNode }) => (
  <section className={styles.intro}>
    <span className={styles.emblem}>
      <Icon name="phonelink_lock" size={28} />
    </span>
    <h2>{title}</h2>
    {chip && <span className={styles.chip}>{chip}</span>}
    <p>{children}</p>
  </section>
)

/** Explains the limits of app lock. */
export const AppLockNote = ({ children }: { children: ReactNode }) => (
  <section className={styles.note}>
    <h2>
      <Icon name="info_outlined" size={16} />
      先说明白
    </h2>
    <p>{children}</p>
  </section>
)
