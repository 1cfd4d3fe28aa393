import { useHolder } from '@/core/holders'
import { PictureBox } from '@/shared/pictureField'
import { SecondaryButton, TextButton } from '@/ui/buttons'
import { FormFieldLabel } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import { CardTextField } from './CardTextField'
import type { FaceEditor } from './cardEditor'
import styles from './editor.module.css'

/** Texts that differ between the kinds of cards. */
export interface FaceTexts {
  readonly avatar: string
  readonly background: string
  readonly emptyBackground: string
  readonly backgroundHint: string
  readonly nameLabel: string
  readonly nameHint: string
  readonly introductionHint: string
  readonly mottoHint: string
  /** Prefix of the test ids. */
  readonly key: string
}

interface CardFaceSectionProps {
  editor: FaceEditor
  texts: FaceTexts
}

/** The part of a card that others see in the square and on its page. */
export function CardFaceSection({ editor, texts }: CardFaceSectionProps) {
  const hasBackground = useHolder(editor.background.state, ({ shown }) => shown !== '')
  return (
    <>
      <div className={styles.face}>
        <CardPreview editor={editor} texts={texts} />
        <div className={styles.pictures}>
          <div>
            <FormFieldLabel label={texts.avatar} required />
            <PictureBox field={editor.avatar} label={texts.avatar} width={84} testId={`${texts.key}-avatar`} />
            <small>方形，广场列表里显示</small>
          </div>
          <div>
            <FormFieldLabel label={texts.background} />
            <small>{hasBackground ? '已上传，点左边预览可以更换' : texts.backgroundHint}</small>
            <SecondaryButton
              label={hasBackground ? '更换背景' : '上传背景'}
              height={36}
              expand={false}
              onTap={() => void editor.background.choose()}
            />
            {hasBackground && <TextButton label="去掉背景" height={32} onTap={() => editor.background.set('')} />}
          </div>
        </div>
      </div>
      <CardTextField
        editor={editor}
        field="name"
        label={texts.nameLabel}
        required
        hint={texts.nameHint}
        maxLength={20}
        testId={`${texts.key}-name`}
      />
      <CardTextField
        editor={editor}
        field="introduction"
        label="对外简介"
        required
        hint={texts.introductionHint}
        maxLength={2000}
        minLines={3}
        testId={`${texts.key}-intro`}
      />
      <CardTextField editor={editor} field="motto" label="作者导语" hint={texts.mottoHint} maxLength={100} />
    </>
  )
}

/** A preview of the card. A tap changes its background. */
function CardPreview({ editor, texts }: CardFaceSectionProps) {
  const name = useHolder(editor.card, (card) => card.name.trim())
  const avatar = useHolder(editor.avatar.state, ({ shown }) => shown)
  const { shown, uploading } = useHolder(editor.background.state)
  return (
    <button
      type="button"
      className={styles.preview}
      aria-label={texts.background}
      disabled={uploading}
      data-testid={`${texts.key}-background`}
      onClick={() => void editor.background.choose()}
    >
      {(shown || avatar) && (
        <CachedImageView src={shown || avatar} eager className={shown ? undefined : styles.faded} />
      )}
      {uploading ? (
        <span className={styles.middle}>
          <Spinner size={24} />
        </span>
      ) : (
        !shown && (
          <span className={styles.middle}>
            <Icon name="add_photo_alternate" size={24} />
            {texts.emptyBackground}
            <br />
            9:16
          </span>
        )
      )}
      <span className={styles.foot}>
        <i>{avatar && <CachedImageView src={avatar} variant="thumb" />}</i>
        <b data-empty={name === ''}>{name || texts.nameLabel}</b>
      </span>
    </button>
  )
}
