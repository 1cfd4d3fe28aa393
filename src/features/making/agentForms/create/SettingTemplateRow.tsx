import { SecondaryButton, TextButton } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { AgentForm } from '../agentForm'
import { settingLimit } from '../formChecks'
import styles from '../sections/sections.module.css'
import { mergeSettingTemplate } from './settingTemplate'

/** Asks whether the template should replace the current text or be added to it. */
const askTemplateChoice = () =>
  showAppSheet<'append' | 'replace'>(({ close }) => (
    <AppBottomSheet title="使用设定模板" subtitle="当前已经填写了设定，选择如何加入模板。">
      <div className={styles.twoButtons}>
        <SecondaryButton label="追加模板" onTap={() => close('append')} />
        <SecondaryButton label="替换当前" onTap={() => close('replace')} />
      </div>
    </AppBottomSheet>
  ))

async function insertSettingTemplate(form: AgentForm) {
  const choice = form.draft.get().setting.trim() ? await askTemplateChoice() : 'replace'
  if (!choice) return
  const { setting, forceTokenBilling } = form.draft.get()
  const merged = mergeSettingTemplate(setting, choice === 'replace')
  const limit = settingLimit(forceTokenBilling)
  if (merged.length > limit) return showToast(`当前内容加上模板会超过${limit}字，请选择替换模板`)
  form.patch({ setting: merged, promptPreset: 'SYSTEM' })
}

export const SettingTemplateRow = ({ form }: { form: AgentForm }) => (
  <div className={styles.template}>
    <Icon name="article" size={18} />
    <span className={styles.grow}>完善设定后，智能体才能稳定遵循身份、关系与说话方式。</span>
    <TextButton
      label="使用模板"
      testId="standard-agent-setting-template"
      onTap={() => void insertSettingTemplate(form)}
    />
  </div>
)
