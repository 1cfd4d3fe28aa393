import { ApiException } from '@/core/api'
import { asJsonObject, readOptionalInt, readText } from '@/core/json'
import { encodeBase64 } from '@/platform/base64'
import { type SecureStore, secureStore } from '@/platform/secureStore'

/** An exchange that the service has not answered clearly. */
export interface PendingExchange {
  readonly requestId: string
  readonly amount: number
}

export function pendingExchangeKey(userId: string): string {
  const text = encodeBase64(new TextEncoder().encode(userId))
  return `energy_exchange_pending_v1_${text.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')}`
}

function parsePendingExchange(text: string): PendingExchange | undefined {
  try {
    const object = asJsonObject(JSON.parse(text))
    const requestId = readText(object?.requestId)
    const amount = readOptionalInt(object?.amount) ?? 0
    return requestId && requestId.length < 130 && amount > 0 ? { requestId, amount } : undefined
  } catch {
    return undefined
  }
}

/** Stores an open exchange on the device, so that it isn't paid twice after a restart. */
export function pendingExchangeOf(userId: string | undefined, store: SecureStore = secureStore) {
  const key = userId && pendingExchangeKey(userId)
  async function read(): Promise<PendingExchange | undefined> {
    const text = key && (await store.read(key))
    if (!text) return undefined
    const pending = parsePendingExchange(text)
    if (!pending) await store.remove(key)
    return pending
  }
  return {
    read,
    async save(pending: PendingExchange): Promise<void> {
      if (!key) throw new ApiException('登录状态已失效，请重新登录')
      await store.write(key, JSON.stringify(pending))
    },
    /**
     * Keeps a newer exchange of another tab. If this fails, the next start asks the service about the exchange again.
     */
    async clear(requestId: string): Promise<void> {
      try {
        if (key && (await read())?.requestId === requestId) await store.remove(key)
      } catch (error) {
        console.debug(error)
      }
    },
  }
}
