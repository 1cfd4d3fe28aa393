import { useState } from 'react'
import { stateHolder, useHolder } from '@/core/holders'
import { DisplayRulesEditor } from '@/features/talk/companion'
import { Tappable, TextButton } from '@/ui/buttons'
import { FormTag } from '@/ui/form/FormTag'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import type { AgentForm } from '../agentForm'
import type { SavedRules } from '../edit/savedRules'
import styles from './sections.module.css'

const NOTHING_SAVED = stateHolder({ phase: 'loaded', errorText: '' })

/** "高级设置": the agent's display rules. Those of an existing agent are loaded when the card is first opened. */
export function AdvancedSettingsCard({ form, saved }: { form: AgentForm; saved?: SavedRules }) {
  const [isOpen, setOpen] = useState(false)
  const rules = useHolder(form.draft, (draft) => draft.displayRules)
  const { phase, errorText } = useHolder<{ phase: string; errorText: string }>(saved?.state ?? NOTHING_SAVED)
  const load = () => void saved?.ensure().catch(() => {})
  const toggle = () => {
    if (!isOpen) load()
    setOpen(!isOpen)
  }
  const count = rules.filter(({ enabled }) => enabled).length
  return (
    <section className={styles.advanced} data-testid="advanced-settings">
      <Tappable className={styles.advancedHead} onTap={toggle}>
        <span>
          <Icon name="tune" size={20} color="var(--accent-light)" />
          <span className={styles.grow}>
            <b>高级设置</b>
            <small>正则改写、酒馆脚本导入</small>
          </span>
          {!isOpen && count > 0 && <FormTag text={`${count} 条规则`} />}
          <i data-open={isOpen}>
            <Icon name="expand_more" size={22} />
          </i>
        </span>
      </Tappable>
      {isOpen && phase === 'loading' && <Spinner size={20} />}
      {isOpen && phase === 'failed' && (
        <p className={styles.error}>
          规则加载失败：{errorText}
          <TextButton label="重试" onTap={load} />
        </p>
      )}
      {isOpen && phase === 'loaded' && (
        <DisplayRulesEditor rules={rules} onChanged={(displayRules) => form.patch({ displayRules })} />
      )}
    </section>
  )
}
