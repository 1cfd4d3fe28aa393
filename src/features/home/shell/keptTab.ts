import type { Page } from '@/core/router'
import { tabMemory } from '@/platform/tabMemory'
import type { HomeTab } from '@/shared/homeTabs'
import { tabs } from './tabs'

const KEY = 'home_tab'

export const keepTab = ({ key }: Pick<Page, 'key'>, tab: HomeTab) => tabMemory.write(KEY, `${key} ${tab}`)

/** After a reload the page has its old key and opens where it was; a new one opens at its beginning. */
export function recallTab({ key }: Pick<Page, 'key'>): HomeTab {
  const [keptBy, tab = ''] = tabMemory.read(KEY)?.split(' ') ?? []
  return keptBy === key && Object.hasOwn(tabs, tab) ? (tab as HomeTab) : 'home'
}
