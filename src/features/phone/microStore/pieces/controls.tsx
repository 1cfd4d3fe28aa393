import { Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './controls.module.css'

interface QuantityStepperProps {
  value: number
  max: number
  onChange: (value: number) => void
  /** For lines of the cart. */
  small?: boolean
}

export function QuantityStepper({ value, max, onChange, small }: QuantityStepperProps) {
  const step = (icon: IconName, label: string, by: number, can: boolean) => (
    <Tappable className={styles.step} label={label} onTap={can ? () => onChange(value + by) : undefined}>
      <Icon name={icon} size={small ? 13 : 15} />
    </Tappable>
  )
  return (
    <span className={styles.stepper} data-small={small || undefined}>
      {step('remove', '减少', -1, value >= 2)}
      <output>{value}</output>
      {step('add', '增加', 1, value < Math.max(1, max))}
    </span>
  )
}

interface PurchaseActionButtonProps {
  label: string
  icon?: IconName
  primary?: boolean
  /** Undefined disables the button. */
  onTap: (() => void) | undefined
  testId: string
}

export const PurchaseActionButton = ({ label, icon, primary, onTap, testId }: PurchaseActionButtonProps) => (
  <Tappable className={primary ? `${styles.action} ${styles.primary}` : styles.action} onTap={onTap} testId={testId}>
    {icon && <Icon name={icon} size={17} />}
    <span>{label}</span>
  </Tappable>
)

export const GiftToAgentButton = ({ onTap }: Pick<PurchaseActionButtonProps, 'onTap'>) => (
  <Tappable className={styles.gift} label="送给智能体好友" onTap={onTap} testId="micro-product-gift">
    <Icon name="card_giftcard" size={20} />
  </Tappable>
)

/** A round button on top of pictures. */
export const ShopCircleButton = ({ icon, label, onTap }: { icon: IconName; label: string; onTap: () => void }) => (
  <Tappable className={styles.circle} label={label} onTap={onTap}>
    <Icon name={icon} size={18} />
  </Tappable>
)
