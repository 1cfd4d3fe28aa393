import type { PetItem } from './petState'

const COLORS = { mint: '#2daa9b', star: '#f2b84b', sky: '#5b8def' }

/** The name of the asset contains its color. */
export const itemColor = ({ assetKey }: Pick<PetItem, 'assetKey'>): string =>
  Object.entries(COLORS).find(([word]) => assetKey.includes(word))?.[1] ?? '#ff7f76'
