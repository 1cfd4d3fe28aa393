import { hasCode } from '@/core/api'
import { isRefusal } from './refusals'

/**
 * For deleting. When the answer to it was lost, the next try hears that there is no such thing: then the first one had
 * worked.
 */
export function removeSurely(remove: (id: string) => Promise<unknown>): (id: string) => Promise<void> {
  const doubtful = new Set<string>()
  return async (id) => {
    try {
      await remove(id)
    } catch (error) {
      if (!isRefusal(error)) doubtful.add(id)
      if (!doubtful.has(id) || !hasCode(error, 404)) throw error
    }
    doubtful.delete(id)
  }
}
