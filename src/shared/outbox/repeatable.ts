import { newRequestId } from '@/core/api'
import { isRefusal } from './refusals'

/**
 * For what makes something new without costing anything. While nobody knows whether it was made, the same thing goes out
 * again under the same request id, and the service makes it once. `key` says what it is, such as the body.
 */
export function createRepeatable() {
  let last: { readonly key: string; readonly id: string } | undefined
  return async <T>(key: string, send: (requestId: string) => Promise<T>): Promise<T> => {
    if (last?.key !== key) last = { key, id: newRequestId() }
    try {
      const answer = await send(last.id)
      last = undefined
      return answer
    } catch (error) {
      if (isRefusal(error)) last = undefined
      throw error
    }
  }
}
