import { asyncHolder } from '@/core/holders'
import { perUser } from '@/core/perUser'
import { fetchCreatorRewards } from './api'

/** For links to the earnings that also show the current state. Only load it for users who have agents. */
export const creatorRewards = perUser(() => asyncHolder(fetchCreatorRewards))
