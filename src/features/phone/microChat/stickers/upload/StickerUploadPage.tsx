/*
 * Renders the form for a new sticker and leaves its state and its work to the holder from
 * createStickerUpload. Every edit goes through upload.change or upload.pick into upload.form, and
 * useHolder draws the page again from the new state. The button at the bottom calls upload.submit,
 * which closes the page itself after a success. While isUploading is set, the picture, the text
 * fields, the switch and the back guard all refuse input, so the form keeps showing what is being
 * sent.
 */
import { useRef } from 'react'
import { useHolder } from '@/core/holders'
import { useBackGuard, usePageHolder } from '@/core/router'
import { SecondaryButton } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormBody, FormBottomBar, FormPage } from '@/ui/form/FormPage'
import { FormSection } from '@/ui/form/FormSection'
import { FormSwitchRow } from '@/ui/form/FormSwitchRow'
import { FormTextField } from '@/ui/form/FormTextField'
import type { TextField } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './StickerUploadPage.module.css'
import { createStickerUpload, LONGEST_NAME, type StickerForm } from './stickerUpload'

/** Makes a sticker from a picture. Closes with `true` when it was added to the user's stickers. */
export default function StickerUploadPage() {
  const upload = usePageHolder(createStickerUpload)
  // Lets the keyboard's "next" key in the name field move the focus on to the description.
  const meaning = useRef<TextField>(null)
  const form = useHolder(upload.form)
  const { file, name, description, tags, aiEnabled, isUploading } = form
  // The guard answers false during an upload and explains this with a toast. Leaving then would
  // hide the outcome, because submit closes the page with its result only when the upload has
  // finished.
  useBackGuard(() => {
    if (isUploading) showToast('正在上传，请稍候')
    return !isUploading
  })
  // Mirrors the checks in submit: a name of three spaces trims to an empty string, so the main
  // button gets no onTap. The checks in submit still matter, since it reads the form anew when it
  // is called.
  const isReady = file !== undefined && name.trim() !== ''
  return (
    <FormPage
      title="添加自定义表情"
      testId="sticker-upload"
      bottomBar={
        <FormBottomBar>
          <FormMainButton
            icon="add"
            label="添加到我的表情"
            busy={isUploading}
            onTap={isReady ? () => void upload.submit() : undefined}
          />
        </FormBottomBar>
      }
    >
      <FormBody>
        <FormSection title="表情图片" icon="image" description="支持 PNG、JPG、GIF、WEBP，建议使用透明背景或方形图片。">
          <Preview form={form} onPick={isUploading ? undefined : () => void upload.pick()} />
          <SecondaryButton
            label={file ? '重新选择' : '选择图片'}
            onTap={isUploading ? undefined : () => void upload.pick()}
          />
        </FormSection>
        <FormSection title="表情信息" icon="edit_note">
          <FormTextField
            label="名称"
            icon="mood"
            hint="例如：委屈猫猫"
            value={name}
            maxLength={LONGEST_NAME}
            enterKeyHint="next"
            onSubmit={() => meaning.current?.focus()}
            disabled={isUploading}
            onChange={(text) => upload.change({ name: text })}
          />
          <FormTextField
            ref={meaning}
            label="含义描述"
            icon="notes"
            hint="例如：适合委屈、撒娇、难过的聊天语境"
            value={description}
            maxLength={120}
            minLines={2}
            maxLines={4}
            disabled={isUploading}
            onChange={(text) => upload.change({ description: text })}
          />
          <FormTextField
            label="标签"
            icon="sell"
            hint="委屈,撒娇,难过"
            value={tags}
            maxLength={100}
            enterKeyHint="done"
            disabled={isUploading}
            onChange={(text) => upload.change({ tags: text })}
          />
        </FormSection>
        <div className={styles.switch}>
          <FormSwitchRow
            title="允许 AI 使用"
            subtitle="开启后，AI 可以根据名称、含义描述和标签，在合适的聊天语境中发送这个表情。"
            icon="auto_awesome"
            value={aiEnabled}
            onChange={(value) => !isUploading && upload.change({ aiEnabled: value })}
          />
        </div>
        <p className={styles.tip}>
          <Icon name="tips_and_updates" size={19} color="#1684d8" />
          描述和标签写得越准确，AI 越容易在正确的语境下使用这个表情。比如“无语、震惊、质疑、沉默”。
        </p>
      </FormBody>
    </FormPage>
  )
}

/**
 * The chosen picture, or an invitation to choose one, as a single large button. A missing onPick
 * disables the button, which is how the page locks it during an upload. The choice between picture
 * and invitation depends on the file and not on the preview URL, so a file that the browser can't
 * draw shows the broken image icon.
 */
const Preview = ({ form: { file, preview }, onPick }: { form: StickerForm; onPick?: () => void }) => (
  <button
    type="button"
    className={styles.preview}
    data-filled={file ? '' : undefined}
    aria-label="点击选择表情图片"
    disabled={!onPick}
    onClick={onPick}
  >
    {file ? (
      <CachedImageView
        src={preview}
        fit="contain"
        alt={file.name}
        errorView={
          <span className={styles.broken}>
            <Icon name="broken_image" size={42} color="#b1b8c4" />
          </span>
        }
      />
    ) : (
      <>
        <Icon name="add_photo_alternate" size={44} color="#9aa3af" />
        点击选择表情图片
      </>
    )}
  </button>
)
