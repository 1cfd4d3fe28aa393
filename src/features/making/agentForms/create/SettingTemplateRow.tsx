import { type Page, usePage } from '@/core/router'
import { SecondaryButton, TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { AgentForm } from '../agentForm'
import styles from '../sections/sections.module.css'
import { insertTemplate } from './settingTemplate'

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

async function chooseTemplate(form: AgentForm, page: Page) {
  const choice = form.draft.get().setting.trim() ? await askTemplateChoice() : 'replace'
  if (choice) insertTemplate(form, choice, page)
}

export function SettingTemplateRow({ form }: { form: AgentForm }) {
  const page = usePage()
  return (
    <div className={styles.template}>
      <Icon name="article" size={18} />
      <span className={styles.grow}>完善设定后，智能体才能稳定遵循身份、关系与说话方式。</span>
      <TextButton
        label="使用模板"
        testId="standard-agent-setting-template"
        onTap={() => void chooseTemplate(form, page)}
      />
    </div>
  )
}
