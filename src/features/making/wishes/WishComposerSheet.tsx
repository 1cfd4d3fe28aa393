/*
 * The form for writing a wish. Each change is written straight to the shared `wishComposer`, which
 * also validates, publishes and stores the text, so the sheet can be closed and reopened without
 * losing anything. The sheet itself only shows the draft and closes after a success.
 */
import { useRef } from 'react'
import { useHolder } from '@/core/holders'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormFieldLabel, FormTextField } from '@/ui/form/FormTextField'
import type { TextField } from '@/ui/form/TextInput'
import { showAppSheet } from '@/ui/sheets'
import { WishCategoryChips } from './WishCategoryChips'
import { CATEGORIES } from './wish'
import { wishComposer } from './wishComposer'

/** `onPublished` is also called if the wish is only published after the sheet was closed. */
export const openWishComposer = (onPublished: () => void): Promise<unknown> =>
  showAppSheet(({ close }) => <WishComposerSheet onClose={close} onPublished={onPublished} />, { barrier: 0.62 })

function WishComposerSheet({ onClose, onPublished }: { onClose: () => void; onPublished: () => void }) {
  const { category, title, content } = useHolder(wishComposer.draft)
  const isSubmitting = useHolder(wishComposer.isSubmitting)
  // Lets the "next" key of the title field move the focus to the description.
  const description = useRef<TextField>(null)
  // The composer shows the toasts for faults, failures and success, so there is no message here.
  const submit = async () => {
    // False means that the text was too short, the request failed or another one is running. The
    // sheet then stays open with the draft.
    if (!(await wishComposer.submit())) return
    onClose()
    // Runs after `onClose` and doesn't depend on the sheet still being there, as the board needs
    // its refresh either way.
    onPublished()
  }
  return (
    <FormSheet
      title="写下你的下一项期待"
      subtitle="具体一点，更容易被看见"
      onClose={onClose}
      footer={
        <FormMainButton
          icon="auto_awesome"
          label="发布愿望"
          busy={isSubmitting}
          busyLabel="正在挂上展板"
          onTap={() => void submit()}
          testId="publish-wish"
        />
      }
    >
      <div>
        <FormFieldLabel label="分类" />
        <WishCategoryChips
          categories={CATEGORIES}
          value={category}
          onChange={(next) => wishComposer.write({ category: next })}
          wraps
        />
      </div>
      <FormTextField
        label="标题"
        value={title}
        onChange={(text) => wishComposer.write({ title: text })}
        hint="一句话说清你想要什么"
        maxLength={60}
        enterKeyHint="next"
        onSubmit={() => description.current?.focus()}
        disabled={isSubmitting}
      />
      <FormTextField
        ref={description}
        label="详细描述"
        value={content}
        onChange={(text) => wishComposer.write({ content: text })}
        hint="什么场景会用到？你希望它是什么样？"
        maxLength={1000}
        minLines={4}
        maxLines={7}
        disabled={isSubmitting}
      />
    </FormSheet>
  )
}
