import { useHolder } from '@/core/holders'
import { FormTextField, type FormTextFieldProps } from '@/ui/form/FormTextField'
import type { AgentForm } from '../agentForm'

interface DraftTextFieldProps extends Omit<FormTextFieldProps, 'value' | 'onChange'> {
  form: AgentForm
  field: 'name' | 'introduction' | 'motto' | 'openingRemarks' | 'setting'
}

/** A text field for one of the agent's texts. */
export function DraftTextField({ form, field, ...input }: DraftTextFieldProps) {
  const value = useHolder(form.draft, (draft) => draft[field])
  return (
    <FormTextField
      {...input}
      value={value}
      onChange={(text) => form.patch({ [field]: text })}
      testId={`agent-${field}`}
    />
  )
}
