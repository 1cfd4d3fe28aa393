import { useHolder } from '@/core/holders'
import { FormTextField, type FormTextFieldProps } from '@/ui/form/FormTextField'
import type { StoryEditor } from './storyEditor'

interface StoryTextFieldProps extends Omit<FormTextFieldProps, 'value' | 'onChange' | 'testId'> {
  editor: StoryEditor
  field: 'title' | 'introduction' | 'sceneSetting' | 'playerRole' | 'directorRules'
}

/** The form field for one of the story's texts. */
export function StoryTextField({ editor, field, ...input }: StoryTextFieldProps) {
  const value = useHolder(editor.draft, (draft) => draft[field])
  return (
    <FormTextField
      {...input}
      value={value}
      onChange={(text) => editor.change((draft) => ({ ...draft, [field]: text }))}
      testId={`story-${field}`}
    />
  )
}
