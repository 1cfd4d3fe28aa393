import type { IconName } from '../Icon'
import { confirmInDialog } from '../sheets'
import { FormIconButton } from './FormButtons'

interface RemoveEntryButtonProps {
  /** For screen readers, and the question. */
  label: string
  icon?: IconName
  /** What the user has written into the entry. */
  texts: readonly string[]
  onRemove?: () => void
}

/** Removes an entry of a form. If the user has written something into it, they are asked first. */
export function RemoveEntryButton({ label, icon = 'delete_outline', texts, onRemove }: RemoveEntryButtonProps) {
  const ask = () =>
    confirmInDialog({ title: `${label}？`, message: '里面写好的内容也会删除。', yes: '删除', destructive: true })
  const remove = async () => {
    if (texts.every((text) => !text.trim()) || (await ask())) onRemove?.()
  }
  return <FormIconButton icon={icon} label={label} onTap={onRemove && (() => void remove())} />
}
