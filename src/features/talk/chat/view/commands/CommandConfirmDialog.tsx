import type { AgentCommand } from '@/shared/commands'
import { Icon } from '@/ui/Icon'
import { confirmInDialog } from '@/ui/sheets'
import styles from './CommandConfirmDialog.module.css'

/** All commands cost the same, even if the command's record contains another price. */
const COST = 2

/** Shows what a command does and costs. Returns true if the user confirms. */
export async function confirmCommand({ name, description }: AgentCommand): Promise<boolean> {
  return confirmInDialog({
    title: name,
    children: (
      <div className={styles.words}>
        {description && <p>{description}</p>}
        <p className={styles.cost}>
          <Icon name="bolt" size={14} />
          固定 {COST} 能量
        </p>
      </div>
    ),
    icon: 'auto_awesome',
    yes: '执行',
    yesTestId: 'command-run',
    careful: true,
    testId: 'command-confirm',
  })
}
