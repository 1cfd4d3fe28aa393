import type { Page } from '@/core/router'
import { tabMemory } from '@/platform/tabMemory'
import type { HomeTab } from '@/shared/homeTabs'
import { tabs } from './tabs'

const KEY = 'home_tab'

export const keepTab = ({ key }: Pick<Page, 'key'>, tab: HomeTab) => tabMemory.write(KEY, `${key} ${tab}`)

/**
 * Returns the tab that was open before a reload, after which the page still has the same key. A new page starts with
 * the first tab.
 */
export function recallTab({ key }: Pick<Page, 'key'>): HomeTab {
  const [keptBy, tab = ''] = tabMemory.read(KEY)?.split(' ') ?? []
  return keptBy === key && Object.hasOwn(tabs, tab) ? (tab as HomeTab) : 'home'
}
