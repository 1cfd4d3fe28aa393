import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { usePage } from '@/core/router'
import { createPictureField, PictureBox } from '@/shared/pictureField'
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
import { useUnsaved } from './useUnsaved'

interface CharacterSheetInput {
  character: StoryCustomCharacter
  isNew?: boolean
  texts?: StoryCharacterSheetTexts
}

/** Edits a character; answers it when it was saved. A tap beside the sheet doesn't throw away what was written. */
export const openCharacterSheet = (input: CharacterSheetInput) =>
  showAppSheet<StoryCustomCharacter>(
    ({ close }) => <StoryCharacterSheet {...input} onSave={close} onClose={() => close()} />,
    { dismissible: 'back', heightShare: 1 },
  )

interface SheetProps extends CharacterSheetInput {
  onSave: (character: StoryCustomCharacter) => void
  onClose: () => void
}

const SEXES = [
  { label: '男', value: '男' },
  { label: '女', value: '女' },
  { label: '不设定', value: '' },
] as const

function StoryCharacterSheet({ character, isNew = false, texts = STORY_TEXTS, onSave, onClose }: SheetProps) {
  const page = usePage()
  const kept = useUnsaved<StoryCustomCharacter>(isNew ? 'new' : character.id)
  const [draft, setDraft] = useState(() => kept.find() ?? character)
  const [showsMore, setShowsMore] = useState((draft.role + draft.secret).trim() !== '')
  const [avatar] = useState(() => {
    const field = createPictureField(page, {
      url: draft.avatarUrl,
      pick: { maxWidth: 1600, quality: 90 },
      crop: { title: '裁剪角色头像', ratios: [1], maxWidth: 800, maxHeight: 800, quality: 90 },
      failure: '头像上传失败，请重试',
    })
    // it may arrive when the sheet has closed
    field.state.watch(({ url: avatarUrl }) => {
      const now = kept.find() ?? draft
      if (avatarUrl !== now.avatarUrl) kept.keep({ ...now, avatarUrl })
    })
    return field
  })
  const hasPicture = useHolder(avatar.state, ({ shown }) => shown !== '')
  const change = (fields: Partial<StoryCustomCharacter>) => {
    const next = { ...draft, avatarUrl: avatar.state.get().url, ...fields }
    kept.keep(next)
    setDraft(next)
  }

  const save = () => {
    const name = draft.name.replace(/\s+/g, ' ').trim()
    const { url: avatarUrl, uploading } = avatar.state.get()
    if (!name) return showToast('请先给角色起个名字')
    if (uploading) return showToast('头像还在上传，请稍等')
    const { persona, introduction, role, secret } = draft
    kept.drop()
    onSave({
      ...draft,
      name,
      avatarUrl,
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
      <div className={styles.top}>
        <div className={styles.avatar}>
          <PictureBox field={avatar} label="角色头像" width={92} />
          <small>{hasPicture ? '点击更换' : '上传头像'}</small>
        </div>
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
