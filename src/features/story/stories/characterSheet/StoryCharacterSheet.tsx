/*
 * Lets the user write or change one story character in a sheet and hands the result back to the
 * caller. The fields live in a kept form that `fillIn` supplies, not in the component, so closing
 * without saving leaves them to be restored. Typing patches that form, and the avatar field is
 * joined to its `picture`. Saving checks the name and the upload, tidies the texts and closes the
 * sheet with the character; the id bypasses the form and is put back at the end.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { usePage } from '@/core/router'
import { fillIn, type KeptForm } from '@/shared/keptForm'
import { createPictureField, joinPicture, PictureBox } from '@/shared/pictureField'
import { RestoredNotice } from '@/shared/restoredWork'
import { Tappable } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormChoiceChips } from '@/ui/form/FormChoices'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import { showAppSheet } from '@/ui/sheets'
import styles from './StoryCharacterSheet.module.css'
import { STORY_TEXTS, type StoryCharacterSheetTexts, type StoryCustomCharacter } from './storyCharacter'

interface CharacterSheetInput {
  character: StoryCustomCharacter
  /**
   * Chooses the key of the kept form as well as the title and the label of the save button.
   */
  isNew?: boolean
  texts?: StoryCharacterSheetTexts
}

/** `picture` is a file until it has been uploaded. */
interface CharacterFields extends Omit<StoryCustomCharacter, 'id' | 'avatarUrl'> {
  readonly picture: string | File
}

/** Edits a character and returns it if it was saved. If the sheet is closed without saving, the typed text is kept. */
export function openCharacterSheet({ character, isNew, texts }: CharacterSheetInput) {
  const { id, avatarUrl, name, sex, persona, introduction, role, secret } = character
  const fields: CharacterFields = { name, sex, persona, introduction, role, secret, picture: avatarUrl }
  // `newStoryCharacter` gives a fresh id on each call, so a key made from it could not find an
  // abandoned draft again. New characters therefore share `character:new`, while an existing one
  // has a draft of its own.
  return fillIn(`character:${isNew ? 'new' : id}`, fields, (kept) =>
    showAppSheet<StoryCustomCharacter>(
      ({ close }) => (
        <StoryCharacterSheet
          kept={kept}
          isNew={isNew}
          texts={texts}
          onSave={(written) => close({ ...written, id })}
          onClose={() => close()}
        />
      ),
      { dismissible: 'back', heightShare: 1 },
    ),
  )
}

interface SheetProps extends Omit<CharacterSheetInput, 'character'> {
  kept: KeptForm<CharacterFields>
  /**
   * Comes without an id, since the sheet never learns it; `openCharacterSheet` adds the one it was
   * given.
   */
  onSave: (character: Omit<StoryCustomCharacter, 'id'>) => void
  onClose: () => void
}

/**
 * The empty value stands for a sex that isn't set. `newStoryCharacter` starts with it, so a new
 * character matches the third choice.
 */
const SEXES = [
  { label: '男', value: '男' },
  { label: '女', value: '女' },
  { label: '不设定', value: '' },
] as const

function StoryCharacterSheet({ kept, isNew = false, texts = STORY_TEXTS, onSave, onClose }: SheetProps) {
  const page = usePage()
  const draft = useHolder(kept.state)
  const change = kept.state.patch as (fields: Partial<CharacterFields>) => void
  // Worked out once, when the sheet mounts: the extra fields start open if the role or the secret
  // has text, restored text included. Blanks alone leave them closed, and later typing doesn't
  // move them.
  const [showsMore, setShowsMore] = useState((draft.role + draft.secret).trim() !== '')
  // The initializer of `useState` keeps one picture field for the life of the sheet. Creating it
  // in the render body would give a new field with every keystroke, apart from the one that holds
  // the upload.
  const [avatar] = useState(() => {
    const field = createPictureField(page, {
      pick: { maxWidth: 1600, quality: 90 },
      crop: { title: '裁剪角色头像', ratios: [1], maxWidth: 800, maxHeight: 800, quality: 90 },
      failure: '头像上传失败，请重试',
    })
    joinPicture(field, kept.state, 'picture')
    return field
  })
  const hasPicture = useHolder(avatar.state, ({ shown }) => shown !== '')

  // The first check that fails shows its toast and returns, which leaves the sheet open with
  // everything in it.
  const save = () => {
    // Runs of whitespace become one space, so "  Li   Ming " is saved as "Li Ming", and a name of
    // blanks counts as missing.
    const name = draft.name.replace(/\s+/g, ' ').trim()
    // Read from the field at the moment of the tap, not from the draft, whose `picture` may still
    // be a file.
    const { url: avatarUrl, uploading } = avatar.state.get()
    if (!name) return showToast('请先给角色起个名字')
    if (uploading) return showToast('头像还在上传，请稍等')
    const { sex, persona, introduction, role, secret } = draft
    onSave({
      name,
      avatarUrl,
      sex,
      persona: persona.trim(),
      introduction: introduction.trim(),
      role: role.trim(),
      secret: secret.trim(),
    })
  }
  return (
    <FormSheet
      title={isNew ? texts.createTitle : texts.editTitle}
      subtitle={texts.subtitle}
      onClose={onClose}
      testId="story-character-sheet"
      accent={texts.accent}
      footer={
        <FormMainButton
          icon="check"
          label={isNew ? texts.createAction : '保存'}
          onTap={save}
          testId="story-custom-character-save"
        />
      }
    >
      <RestoredNotice restored={kept.restored} />
      <div className={styles.top}>
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the picture inside is a button with its own name */}
        <label className={styles.avatar}>
          <PictureBox field={avatar} label="角色头像" width={92} />
          <small>{hasPicture ? '点击更换' : '上传头像'}</small>
        </label>
        <div className={styles.who}>
          <FormTextField
            label="名字"
            required
            value={draft.name}
            onChange={(name) => change({ name })}
            hint="角色的名字"
            maxLength={20}
            testId="character-name"
          />
          <FormChoiceChips label="性别" items={SEXES} value={draft.sex} onChange={(sex) => change({ sex })} />
        </div>
      </div>
      <FormTextField
        label="人物设定"
        required
        help="仅 AI 可见"
        value={draft.persona}
        onChange={(persona) => change({ persona })}
        hint="性格、经历、说话方式、和玩家的关系、现在想要什么……至少写 10 个字"
        maxLength={3000}
        minLines={5}
        testId="character-persona"
      />
      <FormTextField
        label="公开介绍"
        value={draft.introduction}
        onChange={(introduction) => change({ introduction })}
        hint={texts.introductionHint}
        maxLength={500}
        minLines={2}
      />
      <Tappable className={styles.more} onTap={() => setShowsMore(!showsMore)}>
        <span>
          <Icon name="lock_outlined" size={16} />
          {texts.moreToggle}（可选）
          <Icon name={showsMore ? 'expand_less' : 'expand_more'} size={18} />
        </span>
      </Tappable>
      {showsMore && (
        <>
          <FormTextField
            label={texts.roleLabel}
            help="仅 AI 可见"
            value={draft.role}
            onChange={(role) => change({ role })}
            hint={texts.roleHint}
            maxLength={600}
            minLines={2}
          />
          <FormTextField
            label="私人秘密"
            help="仅 AI 可见"
            value={draft.secret}
            onChange={(secret) => change({ secret })}
            hint="比如：其实他早就认识玩家，只是一直没说"
            maxLength={900}
            minLines={2}
          />
        </>
      )}
    </FormSheet>
  )
}
