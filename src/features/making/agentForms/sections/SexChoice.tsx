import { useHolder } from '@/core/holders'
import { FormChoiceChips } from '@/ui/form/FormChoices'
import type { Sex } from '../agentDraft'
import type { AgentForm } from '../agentForm'

const CHOICES = [
  { label: '男', value: '1' },
  { label: '女', value: '2' },
  { label: '未设定', value: '0' },
] as const

export function SexChoice({ form, mayStayUnset }: { form: AgentForm; mayStayUnset: boolean }) {
  const sex = useHolder(form.draft, (draft) => draft.sex)
  return (
    <FormChoiceChips
      label="性别"
      items={mayStayUnset ? CHOICES : CHOICES.slice(0, 2)}
      value={`${sex}`}
      onChange={(value) => form.patch({ sex: Number(value) as Sex })}
    />
  )
}
