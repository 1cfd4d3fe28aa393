import { useHolder } from '@/core/holders'
import { TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { confirmInDialog } from '@/ui/sheets'
import styles from './RestoredNotice.module.css'
import type { RestoredWork } from './restoredWork'

/** Below the title of a form: whoever missed it would publish what had been given up. */
export function RestoredNotice({ restored, what = '内容' }: { restored: RestoredWork; what?: string }) {
  if (!useHolder(restored.state)) return null
  /** Most of it may stand above or below what is seen, and somebody may only want the notice to go. */
  const undo = async () => {
    const question = {
      title: `不要恢复的${what}了？`,
      message: '会从这里去掉，之后找不回来。',
      yes: '去掉',
      yesTestId: 'restored-undo-yes',
      destructive: true,
    }
    if (await confirmInDialog(question)) restored.undo()
  }
  return (
    <div className={styles.notice} role="status">
      <Icon name="history" size={16} />
      <span className={styles.words}>{`恢复了上次没保存的${what}`}</span>
      <TextButton label="不用了" height={36} onTap={() => void undo()} testId="restored-undo" />
      <TextButton label="留着" height={36} onTap={restored.close} />
    </div>
  )
}
