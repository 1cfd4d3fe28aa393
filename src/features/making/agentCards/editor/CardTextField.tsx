import { useHolder, type Watchable } from '@/core/holders'
import { FormTextField, type FormTextFieldProps } from '@/ui/form/FormTextField'

type TextKeys<C> = { [K in keyof C]: C[K] extends string ? K : never }[keyof C]

interface CardTextFieldProps<C> extends Omit<FormTextFieldProps, 'value' | 'onChange'> {
  editor: { readonly card: Watchable<C>; change(edit: (card: C) => C): void }
  field: TextKeys<C>
}

/** A text field for one of the card's texts. */
export function CardTextField<C>({ editor, field, ...input }: CardTextFieldProps<C>) {
  const value = useHolder(editor.card, (card) => card[field] as string)
  return (
    <FormTextField
      {...input}
      value={value}
      onChange={(text) => editor.change((card) => ({ ...card, [field]: text }))}
    />
  )
}
