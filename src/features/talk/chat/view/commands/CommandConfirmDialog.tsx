import type { AgentCommand } from '@/shared/commands'
import { Icon } from '@/ui/Icon'
import { askInDialog } from '@/ui/sheets'
import styles from './CommandConfirmDialog.module.css'

/** Each run costs the same, whatever the command's record says. */
const COST = 2

/** Tells what a command does and costs; true when the user wants it. */
export async function confirmCommand({ name, description }: AgentCommand): Promise<boolean> {
  const answer = await askInDialog({
    title: name,
    children: (
      <>
        {description && <p>{description}</p>}
        <p className={styles.cost}>
          <Icon name="bolt" size={14} />
          固定 {COST} 能量
        </p>
      </>
    ),
    icon: 'auto_awesome',
    actions: [
      { label: '取消', value: false, quiet: true },
      { label: '执行', value: true, testId: 'command-run' },
    ],
    testId: 'command-confirm',
  })
  return answer === true
}
