/*
 * Keeps up to twenty search terms separately for each user.
 */
import { perUser } from '@/core/perUser'
import { createSearchHistory } from '@/shared/searchHistory'

export const searchHistory = perUser(() => createSearchHistory({ key: 'search_history_v1', most: 20 }))
