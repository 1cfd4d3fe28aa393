import type { HomeTabs } from '@/shared/homeTabs'

/** What each feature registers in its `homeTabs.ts`; those files hold only the way to load a tab. */
const found = import.meta.glob<HomeTabs>('@/features/*/*/homeTabs.ts', { eager: true, import: 'default' })

export const tabs: HomeTabs = Object.assign({}, ...Object.values(found))
