import type { ReactNode } from 'react'
import { SecondaryButton } from '../buttons'
import { Icon, type IconName } from '../Icon'
import styles from './ActionSheet.module.css'
import { AppBottomSheet } from './AppBottomSheet'
import { showAppSheet } from './open'

export interface SheetAction<R> {
  label: string
  value: R
  icon?: IconName
  destructive?: boolean
  testId?: string
}

export interface ActionSheetProps<R> {
  title?: string
  subtitle?: string
  /** shown above the actions */
  head?: ReactNode
  actions: readonly SheetAction<R>[]
  cancelTestId?: string
}

/** Shows a list of actions and "取消". Resolves to the value of the chosen action. */
export function showActionSheet<R>({
  title,
  subtitle,
  head,
  actions,
  cancelTestId,
}: ActionSheetProps<R>): Promise<R | undefined> {
  return showAppSheet<R>(({ close }) => (
    <AppBottomSheet floating title={title} subtitle={subtitle} padding="0 12px 12px">
      {head}
      <ul className={styles.actions}>
        {actions.map(({ label, value, icon, destructive, testId }) => (
          <li key={label}>
            <button
              type="button"
              className={styles.action}
              data-destructive={destructive ? '' : undefined}
              data-testid={testId}
              onClick={() => close(value)}
            >
              {icon && <Icon name={icon} size={20} />}
              {label}
            </button>
          </li>
        ))}
      </ul>
      <SecondaryButton label="取消" height={46} testId={cancelTestId} onTap={() => close()} />
    </AppBottomSheet>
  ))
}
