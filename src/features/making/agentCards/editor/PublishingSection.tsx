import { useHolder, useLoaded } from '@/core/holders'
import { TextButton } from '@/ui/buttons'
import { FormChoiceChips } from '@/ui/form/FormChoices'
import { FormNotice } from '@/ui/form/FormNotice'
import { FormSwitchRow } from '@/ui/form/FormSwitchRow'
import { FormFieldLabel } from '@/ui/form/FormTextField'
import type { FaceEditor } from './cardEditor'

interface PublishingSectionProps {
  editor: FaceEditor
  /** Explains what happens if the card is public. */
  publicText: string
  testId: string
}

export function PublishingSection({ editor, publicText, testId }: PublishingSectionProps) {
  const { value: categories = [], error } = useLoaded(editor.categories)
  const categoryId = useHolder(editor.card, (card) => card.categoryId)
  const isPublic = useHolder(editor.card, (card) => card.isPublic)
  return (
    <>
      <div>
        <FormFieldLabel label="分类" required />
        {categories.length > 0 ? (
          <FormChoiceChips
            label="分类"
            items={categories.map(({ id, name }) => ({ value: id, label: name }))}
            value={categoryId}
            onChange={(id) => editor.change((card) => ({ ...card, categoryId: id }))}
          />
        ) : error ? (
          <TextButton label="分类没加载出来，点这里重试" onTap={() => void editor.categories.refresh()} />
        ) : (
          <FormNotice text="分类加载中…" />
        )}
      </div>
      <FormSwitchRow
        icon="public"
        title="公开到广场"
        subtitle={isPublic ? publicText : '只有你自己能看到，不需要审核'}
        value={isPublic}
        onChange={(value) => editor.change((card) => ({ ...card, isPublic: value }))}
        testId={testId}
      />
    </>
  )
}
