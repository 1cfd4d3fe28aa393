import { Icon } from '@/ui/Icon'
import styles from './CheckInCard.module.css'

/** The user's question where the agent is. `mode` is its tone, such as "撒娇问问". */
export const CheckInCard = ({ mode }: { mode: string }) => (
  <div className={styles.card}>
    <span className={styles.emblem}>
      <Icon name="pin_drop" size={21} />
    </span>
    <div className={styles.words}>
      <p className={styles.title}>查岗一下</p>
      <p className={styles.mode}>{mode}</p>
    </div>
    <Icon name="chevron_right" size={20} color="var(--phone-secondary-text)" />
  </div>
)
