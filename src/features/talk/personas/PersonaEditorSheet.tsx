import { useState } from 'react'
import { createRestoredWork, RestoredNotice } from '@/shared/restoredWork'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormChoiceChips } from '@/ui/form/FormChoices'
import { FieldFault } from '@/ui/form/FormErrorBanner'
import { FormNotice } from '@/ui/form/FormNotice'
import { FormSection } from '@/ui/form/FormSection'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormFieldLabel, FormTextField } from '@/ui/form/FormTextField'
import { showAppSheet } from '@/ui/sheets'
import styles from './PersonaEditorSheet.module.css'
import { draftOf, type Persona, type PersonaDraft, type PersonaSex } from './persona'
import type { PersonaList } from './personaList'

const SEXES: readonly { label: string; value: PersonaSex }[] = [
  { label: '未设置', value: '' },
  { label: '男', value: 'male' },
  { label: '女', value: 'female' },
  { label: '其他', value: 'other' },
]

const REQUIRED = {
  title: '请填写人设名称',
  personaName: '请填写你的姓名',
  personaSex: '请选择性别',
  personaPrompt: '请填写背景与性格',
} as const

const isMissing = (draft: PersonaDraft, field: keyof typeof REQUIRED) => draft[field].trim() === ''

interface PersonaEditorSheetProps {
  isNew: boolean
  first: PersonaDraft
  /** The persona without unsaved changes. */
  saved: PersonaDraft
  onEdit: (draft: PersonaDraft) => void
  onClose: () => void
  onSave: (draft: PersonaDraft) => void
}

function PersonaEditorSheet({ isNew, first, saved, onEdit, onClose, onSave }: PersonaEditorSheetProps) {
  const [draft, setDraft] = useState(first)
  const [isChecked, setChecked] = useState(false)
  const put = (next: PersonaDraft) => {
    setDraft(next)
    onEdit(next)
  }
  const change = (field: keyof PersonaDraft) => (value: string) => put({ ...draft, [field]: value })
  const [restored] = useState(() =>
    createRestoredWork(JSON.stringify(first) === JSON.stringify(saved) ? undefined : () => put(saved)),
  )
  const complaint = (field: keyof typeof REQUIRED) => (
    <FieldFault message={isChecked && isMissing(draft, field) && REQUIRED[field]} />
  )
  const save = () => {
    setChecked(true)
    if (!Object.keys(REQUIRED).some((field) => isMissing(draft, field as keyof typeof REQUIRED))) onSave(draft)
  }
  return (
    <FormSheet
      title={isNew ? '新增人设' : '编辑人设'}
      onClose={onClose}
      footer={
        <FormMainButton label="保存" icon="check" colors={['var(--accent)', 'var(--accent-deep)']} onTap={save} />
      }
    >
      <RestoredNotice restored={restored} />
      <div className={styles.sections}>
        <FormNotice text="这份资料会告诉智能体“你是谁”。切换为当前人设后，普通聊天、故事和微聊都会读取它。" />
        <FormSection title="档案信息" icon="badge">
          <div>
            <FormTextField
              label="人设名称"
              icon="badge"
              required
              hint="例如：现实中的我、校园设定"
              maxLength={40}
              value={draft.title}
              onChange={change('title')}
            />
            {complaint('title')}
          </div>
          <div>
            <FormTextField
              label="你的姓名"
              icon="person_outline"
              required
              hint="智能体称呼你的名字"
              maxLength={80}
              value={draft.personaName}
              onChange={change('personaName')}
            />
            {complaint('personaName')}
          </div>
        </FormSection>
        <FormSection title="身份设定" icon="face">
          <div>
            <FormFieldLabel label="性别" required />
            <FormChoiceChips label="性别" items={SEXES} value={draft.personaSex} onChange={change('personaSex')} />
            {complaint('personaSex')}
          </div>
          <div>
            <FormTextField
              label="背景与性格"
              required
              hint="写下职业、经历、性格、喜好，以及希望智能体如何理解你"
              maxLength={2000}
              minLines={4}
              maxLines={8}
              value={draft.personaPrompt}
              onChange={change('personaPrompt')}
            />
            {complaint('personaPrompt')}
          </div>
        </FormSection>
        <FormSection title="互动细节" icon="auto_awesome">
          <FormTextField
            label="戳一戳内容"
            icon="touch_app"
            hint="例如：拍了拍你的肩"
            maxLength={8}
            value={draft.pokeText}
            onChange={change('pokeText')}
          />
        </FormSection>
      </div>
    </FormSheet>
  )
}

/**
 * Lets the user write a persona. Returns the draft to save. If the sheet is closed without saving, the typed text is
 * kept.
 */
export const editPersona = (list: PersonaList, persona?: Persona): Promise<PersonaDraft | undefined> =>
  showAppSheet<PersonaDraft>(({ close }) => (
    <PersonaEditorSheet
      isNew={persona === undefined}
      first={list.draftFor(persona)}
      saved={draftOf(persona)}
      onEdit={(draft) => list.keepDraft(persona, draft)}
      onClose={() => close()}
      onSave={close}
    />
  ))
