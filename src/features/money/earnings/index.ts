import { asyncHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { fetchCreatorRewards } from './api'

/** For the way to the earnings, which says how they stand. Only who has agents can have any. */
export const creatorRewards = perUser(() => asyncHolder(fetchCreatorRewards))
