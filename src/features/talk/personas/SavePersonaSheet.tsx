import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { useBackGuard } from '@/core/router'
import { offerToKeep } from '@/shared/offerToKeep'
import { createRestoredWork, RestoredNotice } from '@/shared/restoredWork'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { mustWaitForSending } from '@/ui/feedback'
import { FormChoiceChips } from '@/ui/form/FormChoices'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormNotice } from '@/ui/form/FormNotice'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormSwitchRow } from '@/ui/form/FormSwitchRow'
import { FormFieldLabel, FormTextField } from '@/ui/form/FormTextField'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { PersonaChoice } from './PersonaChoice'
import { type Persona, type PersonaSex, personaSummary, titleOf } from './persona'
import styles from './SavePersonaSheet.module.css'
import { type SavePersona, savePersonaDrafts } from './savePersona'
import { createSavePersonaForm } from './savePersonaForm'

const SEXES: readonly { label: string; value: PersonaSex; testId: string }[] = [
  { label: '不设置', value: '', testId: 'save-persona-sex-none' },
  { label: '男', value: 'male', testId: 'save-persona-sex-male' },
  { label: '女', value: 'female', testId: 'save-persona-sex-female' },
  { label: '其他', value: 'other', testId: 'save-persona-sex-other' },
]

/** Only copies a persona into the form. The user's current persona stays the same. */
const pickPersona = (personas: readonly Persona[]): Promise<Persona | undefined> =>
  showAppSheet<Persona>(
    ({ close }) => (
      <AppBottomSheet padding="0 16px 16px">
        <p className={styles.hint}>选一份填进来，只改这个存档，不会切换全局当前人设</p>
        <ul className={styles.choices}>
          {personas.map((persona) => (
            <PersonaChoice
              key={persona.id}
              title={titleOf(persona)}
              summary={personaSummary(persona)}
              onTap={() => close(persona)}
            />
          ))}
        </ul>
      </AppBottomSheet>
    ),
    { heightShare: 0.6 },
  )

interface SavePersonaSheetProps {
  /** The key under which unsaved text for this save or archive is kept. */
  place: string
  /** The heading: "本存档人设" or "「雨夜」的人设". */
  title: string
  /** The name of the save within sentences: "这个存档" or "这个档案". */
  scopePhrase: string
  initial: SavePersona
  /** Loads the persona that the save or archive has now. */
  load: () => Promise<SavePersona>
  /** Saves the persona and returns it as the service has it. Errors are shown in the sheet. */
  onSave: (persona: SavePersona) => Promise<SavePersona>
}

function SavePersonaSheet(props: SavePersonaSheetProps & { onClose: (stored?: SavePersona) => void }) {
  const { place, title, scopePhrase, initial, load, onSave, onClose } = props
  const [{ form, restored }] = useState(() => {
    const unsaved = savePersonaDrafts.get(place)
    const form = createSavePersonaForm(unsaved ?? initial, {
      load,
      onSave,
      pick: pickPersona,
      keep: (typed) =>
        savePersonaDrafts.set(place, JSON.stringify(typed) === JSON.stringify(initial) ? undefined : typed),
    })
    return { form, restored: createRestoredWork(unsaved && (() => form.startOver(initial))) }
  })
  const { custom, name, sex, prompt, saving, importing, errorText } = useHolder(form.state)
  useBackGuard(() => !mustWaitForSending(saving))
  async function save() {
    const stored = await form.save()
    if (stored) onClose(stored)
  }
  const cancel = () => {
    const typed = savePersonaDrafts.get(place)
    form.giveUp()
    onClose()
    if (typed) offerToKeep(() => savePersonaDrafts.set(place, typed))
  }
  return (
    <FormSheet
      title={title}
      subtitle={`只对${scopePhrase}生效，其他存档不受影响`}
      onClose={() => !saving && onClose()}
      footer={
        <div className={styles.buttons}>
          <SecondaryButton label="取消" onTap={saving ? undefined : cancel} />
          <PrimaryButton label="保存" busy={saving} testId="save-persona-save" onTap={() => void save()} />
        </div>
      }
    >
      <RestoredNotice restored={restored} />
      <fieldset className={styles.form} disabled={saving}>
        <FormSwitchRow
          title="单独设置人设"
          subtitle={custom ? `${scopePhrase}用下面填的人设` : '现在跟随专属人设 / 全局人设，和其他存档一样'}
          icon="badge"
          value={custom}
          onChange={(value) => form.edit({ custom: value })}
          testId="save-persona-switch"
        />
        {custom && (
          <>
            <SecondaryButton
              label="从我的人设导入"
              icon="download"
              height={42}
              busy={importing}
              testId="save-persona-import"
              onTap={() => void form.importPersona()}
            />
            <FormTextField
              label="名字"
              hint="你在这个存档里叫什么"
              maxLength={80}
              value={name}
              onChange={(value) => form.edit({ name: value })}
              testId="save-persona-name"
            />
            <div>
              <FormFieldLabel label="性别" />
              <FormChoiceChips label="性别" items={SEXES} value={sex} onChange={(value) => form.edit({ sex: value })} />
            </div>
            <FormTextField
              label="设定"
              hint="身份、性格、和对方的关系……只在这个存档里生效"
              maxLength={2000}
              minLines={3}
              maxLines={7}
              value={prompt}
              onChange={(value) => form.edit({ prompt: value })}
              testId="save-persona-prompt"
            />
          </>
        )}
      </fieldset>
      <FormNotice
        text={`优先级：本存档人设 → 智能体专属人设 → 全局人设。关掉开关保存后，这里填的内容会清空，${scopePhrase}改回跟随专属 / 全局人设。`}
      />
      <FormErrorBanner message={errorText} testId="save-persona-error" />
    </FormSheet>
  )
}

/**
 * Lets the user have a different persona in one save or archive. Returns undefined if nothing was saved. The typed text
 * is then kept, unless the user has tapped "取消".
 */
export async function openSavePersonaSheet(props: SavePersonaSheetProps): Promise<SavePersona | undefined> {
  await savePersonaDrafts.ready()
  return showAppSheet<SavePersona>(({ close }) => <SavePersonaSheet {...props} onClose={close} />, {
    heightShare: 0.86,
    barrier: 0.62,
    dismissible: 'back',
  })
}
