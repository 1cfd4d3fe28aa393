import { MenuRow } from '@/ui/MenuRows'
import type { CreationEntry } from './entries'
import type { PressHandlers } from './usePressed'

interface CreateEntryRowProps {
  entry: CreationEntry
  isPressed: boolean
  press: PressHandlers
  onTap: () => void
}

export const CreateEntryRow = ({ entry, ...row }: CreateEntryRowProps) => (
  <MenuRow
    icon={entry.icon}
    color="#fff"
    fill={entry.gradient}
    title={entry.title}
    subtitle={entry.description}
    {...row}
  />
)
