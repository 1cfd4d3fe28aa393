import { useHolder } from '@/core/holders'
import { TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { confirmInDialog } from '@/ui/sheets'
import styles from './RestoredNotice.module.css'
import type { RestoredWork } from './restoredWork'

/** Says below a form's title that its content was restored, and lets the user discard it. */
export function RestoredNotice({ restored, what = '内容' }: { restored: RestoredWork; what?: string }) {
  const offered = useHolder(restored.state)
  if (!offered) return null
  /** Asks first, because the user may only want to close the notice, and can't see everything that would be removed. */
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
      <span className={styles.words}>
        {offered.replacesNews ? `上次没保存的${what}盖住了后来存的` : `恢复了上次没保存的${what}`}
      </span>
      <TextButton label="不用了" height={36} onTap={() => void undo()} testId="restored-undo" />
      <TextButton label="留着" height={36} onTap={restored.close} />
    </div>
  )
}
