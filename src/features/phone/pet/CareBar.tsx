/*
 * Draws a row of buttons from a fixed table and passes a tap on to the shared pet. The shared
 * state comes back as `caring`, which decides what each button shows and whether it reacts.
 */
import type { CSSProperties } from 'react'
import { useHolder } from '@/core/holders'
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './CareBar.module.css'
import type { Care } from './petState'
import type { SharedPet } from './sharedPet'

/**
 * The array order is the order on screen. `care` is also the React key and the end of the test id,
 * as in `pet-care-FEED`, so it must be unique.
 */
const CARES: readonly { care: Care; label: string; icon: IconName; color: string }[] = [
  { care: 'PET', label: '摸摸', icon: 'back_hand', color: '#ff7f76' },
  { care: 'FEED', label: '喂食', icon: 'restaurant', color: '#f2b84b' },
  { care: 'PLAY', label: '玩耍', icon: 'sports_baseball', color: '#5b8def' },
  { care: 'CLEAN', label: '清洁', icon: 'bathtub', color: '#57b5ce' },
  { care: 'REST', label: '休息', icon: 'bedtime', color: '#7c75c8' },
]

/** The actions for the pet. Only one can run at a time. */
export function CareBar({ shared }: { shared: SharedPet }) {
  // Holds the care itself, not a boolean: while it is 'FEED', that button shows the spinner, the
  // others keep their icons, and none has a tap handler.
  const running = useHolder(shared.state, ({ caring }) => caring)
  return (
    <div className={styles.bar}>
      {CARES.map(({ care, label, icon, color }) => (
        <ActionButton
          key={care}
          label={label}
          className={styles.care}
          style={{ '--tone': color } as CSSProperties}
          onTap={running ? undefined : () => void shared.care(care)}
          testId={`pet-care-${care}`}
        >
          <span className={styles.disc}>
            {running === care ? <Spinner size={19} color={color} /> : <Icon name={icon} size={23} />}
          </span>
          {label}
        </ActionButton>
      ))}
    </div>
  )
}
