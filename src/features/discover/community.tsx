import type { ComponentType } from 'react'
import { EmptyStateView } from '@/ui/states'

/** What a tab of the square shows and does. */
export interface DiscoverSection {
  readonly View: ComponentType
  /** Pulling down runs it. */
  refresh(): Promise<unknown>
}

/** Empty until people can post. */
export const community: DiscoverSection = {
  View: () => <EmptyStateView icon="forum" title="这里还没有内容" />,
  refresh: async () => {},
}
