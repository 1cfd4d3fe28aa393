import { useHolder } from '@/core/holders'
import { router, usePageResult } from '@/core/router'
import { DialogueExamplesEditor } from '@/features/making/agentForms'
import type { VoiceMixSettings } from '@/shared/records/voiceMix'
import { Tappable } from '@/ui/buttons'
import { Switch } from '@/ui/form/Switch'
import { Icon, type IconName } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import { FeaturedSection } from './FeaturedSection'
import { FormHero } from './FormHero'
import styles from './form.module.css'
import { describeVoice } from './friendAgentDraft'
import type { FriendAgentForm } from './friendAgentForm'
import { SectionCard } from './SectionCard'
import { TagsSection } from './TagsSection'
import { LongTextSection, ProfileSection } from './textSections'

interface FriendAgentSectionsProps {
  form: FriendAgentForm
  title: string
  hint: string
  /** marks the fields that a new agent needs */
  isNew?: boolean
}

/** The sections of both forms. */
export const FriendAgentSections = ({ form, title, hint, isNew = false }: FriendAgentSectionsProps) => (
  <>
    <FormHero form={form} title={title} hint={hint} />
    <ProfileSection form={form} isNew={isNew} />
    <LongTextSection form={form} field="setting" isNew={isNew} />
    <ExamplesSection form={form} />
    <LongTextSection form={form} field="introduction" isNew={isNew} />
    <VoiceSection form={form} />
    <TagsSection form={form} />
    <FeaturedSection form={form} />
    <SwitchesSection form={form} />
  </>
)

const ExamplesSection = ({ form }: { form: FriendAgentForm }) => (
  <section className={styles.card} data-part="examples">
    <DialogueExamplesEditor
      examples={useHolder(form.texts, ({ dialogueExamples }) => dialogueExamples)}
      onChanged={(dialogueExamples) => form.patch({ dialogueExamples })}
    />
  </section>
)

function VoiceSection({ form }: { form: FriendAgentForm }) {
  const voice = useHolder(form.texts, (draft) => draft.voice)
  const isSet = voice.weights.length > 0
  usePageResult<VoiceMixSettings>('/voicePage', (chosen) => form.patch({ voice: chosen }))
  const choose = () => void router.push('/voicePage', voice)
  return (
    <SectionCard
      part="voice"
      icon="graphic_eq"
      color="#7c3aed"
      title="语音设置 *"
      subtitle="选择音色，可混合最多 4 个音色"
    >
      <Tappable
        className={isSet ? `${styles.voice} ${styles.chosen}` : styles.voice}
        onTap={choose}
        testId="friend-form-voice"
      >
        <IconTile icon="record_voice_over" color="var(--text-secondary)" />
        <span>
          <b>{isSet ? '已配置' : '选择音色'}</b>
          <span className={styles.summary}>{describeVoice(voice)}</span>
        </span>
        <Icon name="chevron_right" size={20} />
      </Tappable>
    </SectionCard>
  )
}

interface SwitchRowProps {
  icon: IconName
  color: string
  title: string
  subtitle: string
  value: boolean
  onChange: (value: boolean) => void
}

const SwitchRow = ({ icon, color, title, subtitle, value, onChange }: SwitchRowProps) => (
  <div className={styles.switch}>
    <IconTile icon={icon} color={color} />
    <span>
      <b>{title}</b>
      <span className={styles.subtitle}>{subtitle}</span>
    </span>
    <Switch value={value} onChange={onChange} label={title} />
  </div>
)

function SwitchesSection({ form }: { form: FriendAgentForm }) {
  const { isPublic, screenshotProtected } = useHolder(form.texts)
  return (
    <section className={`${styles.card} ${styles.switches}`}>
      <SwitchRow
        icon="public"
        color="#8b5cf6"
        title="公开展示"
        subtitle="开启后其他用户可在发现页看到该智能体"
        value={isPublic}
        onChange={(value) => form.patch({ isPublic: value })}
      />
      <SwitchRow
        icon="shield"
        color="#3b82f6"
        title="防截图保护"
        subtitle="其他人截不到它的资料页和空间（安卓）"
        value={screenshotProtected}
        onChange={(value) => form.patch({ screenshotProtected: value })}
      />
    </section>
  )
}
