/*
 * Shows how many chats are selected, with one button that removes them from the list and one that
 * deletes their messages. Both go through `runBatchAction`, which asks the user and ends the
 * selection on success. The busy state comes from the shared list, so an action on a single row
 * blocks these buttons too.
 */
import { useHolder } from '@/core/holders'
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { AMBER } from '../amber'
import type { ListPage } from '../listPage'
import { microChatList } from '../microChatList'
import { runBatchAction } from '../rowActions'
import styles from './BatchActionBar.module.css'

/** Replaces the tabs while the user is selecting chats. */
export function BatchActionBar({ page, count }: { page: ListPage; count: number }) {
  const busy = useHolder(microChatList.state, (state) => state.busy)
  // Returns the tap handler, or undefined if nothing is selected or an action is running.
  const run = (isDeleting: boolean) => (count > 0 && !busy ? () => void runBatchAction(page, isDeleting) : undefined)
  return (
    <nav className={styles.bar} aria-label="批量管理">
      <p className={styles.count} role="status">
        {busy ? <Spinner size={18} /> : <strong>{count}</strong>}
        已选
      </p>
      <BatchButton
        icon="visibility_off"
        label="移出列表"
        color={AMBER}
        testId="sim-qq-batch-remove"
        onTap={run(false)}
      />
      <BatchButton
        icon="delete_outline"
        label="删除记录"
        color="var(--phone-alert)"
        testId="sim-qq-batch-clear"
        onTap={run(true)}
      />
    </nav>
  )
}

interface BatchButtonProps {
  icon: IconName
  label: string
  color: string
  testId: string
  onTap: (() => void) | undefined
}

/**
 * The button's own color is set only while it can be tapped. `label` stays in `action`, because it
 * is needed both as a prop and as the visible text.
 */
const BatchButton = ({ icon, color, ...action }: BatchButtonProps) => (
  <ActionButton {...action} className={styles.button} style={action.onTap && { color }}>
    <Icon name={icon} size={20} />
    {action.label}
  </ActionButton>
)
