import { ActionButton } from './buttons'
import { Icon } from './Icon'
import styles from './RoundBackButton.module.css'

interface RoundBackButtonProps {
  /** undefined while the page can't be left */
  onTap: (() => void) | undefined
  /** over the picture at the top of the page; it stays when the picture scrolls away */
  floats?: boolean
  testId?: string
}

/** The back button of pages without a title row, above their title. */
export const RoundBackButton = ({ onTap, floats, testId }: RoundBackButtonProps) => (
  <ActionButton
    label="返回"
    title="返回"
    className={floats ? `${styles.back} ${styles.floating}` : styles.back}
    testId={testId}
    onTap={onTap}
  >
    <Icon name="arrow_back_ios_new" size={18} />
  </ActionButton>
)
