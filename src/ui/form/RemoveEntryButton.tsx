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

/** Returns whether an entry of a form can be removed. If the user has written something into it, they are asked. */
export async function askToRemoveEntry(label: string, texts: readonly string[]): Promise<boolean> {
  if (texts.every((text) => !text.trim())) return true
  return confirmInDialog({ title: `${label}？`, message: '里面写好的内容也会删除。', yes: '删除', destructive: true })
}

/** Removes an entry of a form, after a question if the user has written something into it. */
export function RemoveEntryButton({ label, icon = 'delete_outline', texts, onRemove }: RemoveEntryButtonProps) {
  const remove = async () => {
    if (await askToRemoveEntry(label, texts)) onRemove?.()
  }
  return <FormIconButton icon={icon} label={label} onTap={onRemove && (() => void remove())} />
}
