import { ActionButton } from '@/ui/buttons'
import { showGameSheet } from '../games'
import styles from './askToLeave.module.css'
import { VIOLET } from './caseLook'

/** Returns undefined if the user wants to stay. */
export const askToLeave = (): Promise<'keep' | 'abandon' | undefined> =>
  showGameSheet(
    ({ close }) => (
      <div className={styles.body}>
        <h2>暂时离开现场？</h2>
        <p>保留现场后可以从大厅继续，不会重复扣费。</p>
        <ActionButton label="保留并离开" className={styles.keep} testId="case-keep" onTap={() => close('keep')}>
          保留并离开
        </ActionButton>
        <ActionButton label="直接结束本局" className={styles.end} testId="case-end" onTap={() => close('abandon')}>
          直接结束本局
        </ActionButton>
      </div>
    ),
    { accent: VIOLET, careful: true },
  )
