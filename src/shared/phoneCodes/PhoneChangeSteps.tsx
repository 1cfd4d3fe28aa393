/*
 * Draws the two steps of a phone number change as an ordered list, with `step` as its only input.
 */
import { Icon } from '@/ui/Icon'
import styles from './PhoneChangeSteps.module.css'

const STEPS = ['验证身份', '绑定新号码']

/** Shows the current step of changing the account's phone number. */
export const PhoneChangeSteps = ({ step }: { step: 1 | 2 }) => (
  <ol className={styles.steps}>
    {STEPS.map((caption, index) => {
      const number = index + 1
      // With `step` 2, number 1 is done and gets a check mark, and number 2 is current. With
      // `step` 1, number 2 is still ahead.
      const progress = number < step ? 'done' : number === step ? 'current' : 'ahead'
      return (
        <li key={caption} data-progress={progress} aria-current={progress === 'current' ? 'step' : undefined}>
          <span className={styles.circle}>
            {progress === 'done' ? <Icon name="check" size={16} color="#fff" label="已完成" /> : number}
          </span>
          {caption}
        </li>
      )
    })}
  </ol>
)
