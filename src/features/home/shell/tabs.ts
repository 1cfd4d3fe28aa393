import type { HomeTabs } from '@/shared/homeTabs'

/** The tabs that features declare in `homeTabs.ts`. These files are small, because they only say how to load a tab. */
const found = import.meta.glob<HomeTabs>('@/features/*/*/homeTabs.ts', { eager: true, import: 'default' })

export const tabs: HomeTabs = Object.assign({}, ...Object.values(found))
