import { Icon } from '@/ui/Icon'
import styles from './OnboardingControls.module.css'

interface OnboardingControlsProps {
  count: number
  index: number
  onAdvance: () => void
}

/** Dots and "next" on all pages but the last, which has one wide button instead. */
export function OnboardingControls({ count, index, onAdvance }: OnboardingControlsProps) {
  const isLast = index === count - 1
  return (
    <div className={styles.controls}>
      <div className={styles.row} data-shown={isLast ? undefined : ''} inert={isLast} data-testid="next">
        <PageDots count={count} index={index} />
        <button type="button" className={styles.next} onClick={onAdvance}>
          下一步
          <Icon name="arrow_forward" size={16} />
        </button>
      </div>
      <div className={styles.row} data-shown={isLast ? '' : undefined} inert={!isLast} data-testid="enter">
        <button type="button" className={styles.enter} onClick={onAdvance}>
          推开澜汀的门
        </button>
      </div>
    </div>
  )
}

const PageDots = ({ count, index }: { count: number; index: number }) => (
  <div className={styles.dots}>
    {Array.from({ length: count }, (_, page) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the dots never change their order
      <i key={page} data-current={page === index ? '' : undefined} />
    ))}
  </div>
)
