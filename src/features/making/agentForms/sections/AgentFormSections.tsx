import { useDeferredValue } from 'react'
import { useHolder } from '@/core/holders'
import { FormSwitchRow } from '@/ui/form/FormSwitchRow'
import { countGraphemes } from '@/ui/text/graphemes'
import type { AgentForm } from '../agentForm'
import { CommandsEditor } from '../commands/CommandsEditor'
import type { SeparateSave } from '../commands/commandsEditor'
import { SettingTemplateRow } from '../create/SettingTemplateRow'
import type { SavedRules } from '../edit/savedRules'
import { LIMITS } from '../formChecks'
import { AuthoringGuideCard } from '../guide/AuthoringGuideCard'
import { DialogueExamplesEditor } from '../lists/DialogueExamplesEditor'
import { WorldBookEditor } from '../lists/WorldBookEditor'
import { FieldHeading } from '../parts/FieldHeading'
import { BeautyOptions, ForceTokenBillingSwitch, ScreenshotProtectionSwitch } from '../switches/agentSwitches'
import { PromptPresetSelector } from '../switches/PromptPresetSelector'
import { AdvancedSettingsCard } from './AdvancedSettingsCard'
import { BackgroundBox } from './BackgroundBox'
import { CategoryChoice } from './CategoryChoice'
import { DraftTextField } from './DraftTextField'
import { MusicRow, VoiceRow } from './PickerRows'
import { SexChoice } from './SexChoice'
import styles from './sections.module.css'
import { TagChips } from './TagChips'

interface SectionsProps {
  form: AgentForm
  /** Only for existing agents: the lists that are saved separately. */
  existing?: { commands: SeparateSave; rules: SavedRules }
}

/**
 * All sections of the forms for new and existing agents. Each section only watches its own part of the draft, so that
 * typing in one doesn't render the others.
 */
export function AgentFormSections({ form, existing }: SectionsProps) {
  const isNew = existing === undefined
  // this is a long form: to open fast, it first renders only the upper part
  const isWhole = useDeferredValue(true, false)
  return (
    <>
      <FieldHeading title="背景图片" required={isNew} hint="建议比例 9:16" />
      <BackgroundBox form={form} isNew={isNew} />
      <FieldHeading title="智能体姓名" required={isNew} />
      <DraftTextField form={form} field="name" hint="请输入智能体姓名（最多20字）" maxLength={LIMITS.name} />
      <FieldHeading title="性别" required={isNew} />
      <SexChoice form={form} mayStayUnset={!isNew} />
      <FieldHeading title="对外简介" required={isNew} />
      <DraftTextField
        form={form}
        field="introduction"
        hint="展示在智能体主页的简介"
        maxLength={LIMITS.introduction}
        minLines={3}
        maxLines={9}
      />
      <MottoHeading form={form} isNew={isNew} />
      <DraftTextField
        form={form}
        field="motto"
        hint="想对用户说的话"
        maxLength={isNew ? 500 : SHORT_MOTTO}
        minLines={3}
        maxLines={9}
      />
      <FieldHeading title="开场白" />
      <DraftTextField
        form={form}
        field="openingRemarks"
        hint="智能体对话的第一句话"
        maxLength={LIMITS.openingRemarks}
        minLines={3}
        maxLines={9}
      />
      {isWhole && <LowerSections form={form} existing={existing} />}
    </>
  )
}

/** Existing agents have a lower limit than new ones, so their text may already be longer. */
const SHORT_MOTTO = 100

function MottoHeading({ form, isNew }: { form: AgentForm; isNew: boolean }) {
  const length = useHolder(form.draft, ({ motto }) => countGraphemes(motto))
  return <FieldHeading title="作者导语" required={isNew} hint={isNew ? undefined : `${length}/${SHORT_MOTTO}`} />
}

function LowerSections({ form, existing }: SectionsProps) {
  const isNew = existing === undefined
  return (
    <>
      <SettingSection form={form} isNew={isNew} />
      <ListSections form={form} />
      {isNew && <AuthoringGuideCard />}
      <CommandsEditor form={form} separate={existing?.commands} />
      <FieldHeading title="分类" required={isNew} />
      <CategoryChoice form={form} mayPropose={isNew} />
      <FieldHeading title="标签" />
      <TagChips form={form} />
      <MusicRow form={form} />
      <VoiceRow form={form} />
      <Switches form={form} isNew={isNew} />
      <AdvancedSettingsCard form={form} saved={existing?.rules} />
    </>
  )
}

function SettingSection({ form, isNew }: { form: AgentForm; isNew: boolean }) {
  const preset = useHolder(form.draft, (draft) => draft.promptPreset)
  const forcesTokens = useHolder(form.draft, (draft) => draft.forceTokenBilling)
  return (
    <>
      <FieldHeading title={isNew ? '设定' : '提示词'} required={isNew} hint={isNew ? '决定角色如何回应' : undefined} />
      <p className={styles.label}>提示词处理方式</p>
      <PromptPresetSelector value={preset} onChange={(promptPreset) => form.patch({ promptPreset })} />
      {isNew && <SettingTemplateRow form={form} />}
      <DraftTextField
        form={form}
        field="setting"
        hint={isNew ? '填写身份、关系、性格、说话方式和世界背景' : '定义智能体的行为模式、性格特征和能力边界'}
        maxLength={forcesTokens ? LIMITS.longSetting : LIMITS.setting}
        minLines={10}
        maxLines={30}
      />
      <ForceTokenBillingSwitch
        enabled={forcesTokens}
        settingLength={() => countGraphemes(form.draft.get().setting)}
        onChange={(forceTokenBilling) => form.patch({ forceTokenBilling })}
      />
    </>
  )
}

function ListSections({ form }: { form: AgentForm }) {
  const examples = useHolder(form.draft, (draft) => draft.dialogueExamples)
  const entries = useHolder(form.draft, (draft) => draft.worldBook)
  return (
    <>
      <DialogueExamplesEditor examples={examples} onChanged={(dialogueExamples) => form.patch({ dialogueExamples })} />
      <WorldBookEditor entries={entries} onChanged={(worldBook) => form.patch({ worldBook })} />
    </>
  )
}

function Switches({ form, isNew }: { form: AgentForm; isNew: boolean }) {
  const isPrivate = useHolder(form.draft, (draft) => draft.isPrivate)
  const allowUserStory = useHolder(form.draft, (draft) => draft.allowUserStory)
  const screenshotProtected = useHolder(form.draft, (draft) => draft.screenshotProtected)
  const hasBeauty = useHolder(form.draft, (draft) => draft.hasBeauty)
  const allowScript = useHolder(form.draft, (draft) => draft.allowScript)
  return (
    <>
      <FormSwitchRow
        icon="lock_outlined"
        title="设为私密"
        subtitle="开启后仅自己可见"
        value={isPrivate}
        onChange={(value) => form.patch({ isPrivate: value })}
        testId="private-switch"
      />
      <FormSwitchRow
        icon="auto_stories"
        title="允许用户创作故事"
        subtitle={
          isNew ? '开启后，已建立连接的用户可将该智能体加入故事' : '关闭只影响新的故事，已经加入的故事会保留授权快照'
        }
        value={allowUserStory}
        onChange={(value) => form.patch({ allowUserStory: value })}
      />
      <ScreenshotProtectionSwitch
        value={screenshotProtected}
        onChange={(value) => form.patch({ screenshotProtected: value })}
      />
      <BeautyOptions hasBeauty={hasBeauty} allowScript={allowScript} onChange={form.patch} />
    </>
  )
}
