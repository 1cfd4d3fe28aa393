import { stateHolder, type Watchable } from './holders'
import { session } from './session'

const isWatchable = (value: unknown): value is Watchable<unknown> =>
  typeof value === 'object' && value !== null && 'get' in value && 'watch' in value

/**
 * A holder that lives as long as the app but belongs to one user: `export const square = perUser(createSquare)`. Each
 * user gets a new one when it is first used. Late answers for the previous user go to that user's holder, which nobody
 * sees any more. For this to work, code that waits for answers must be inside `make`.
 */
export function perUser<H extends object>(make: () => H): H {
  let current: H | undefined
  const users = stateHolder(0)
  session.onUserChange(() => {
    current = undefined
    users.set((count) => count + 1)
  })
  const holder = () => {
    current ??= make()
    return current
  }
  const read = (name: PropertyKey): unknown => Reflect.get(holder(), name)

  /** Watchers stay subscribed when the user changes, and then see the next user's state. */
  const follow = (find: () => unknown): Watchable<unknown> => {
    const now = () => find() as Watchable<unknown>
    return {
      get: () => now().get(),
      watch(listener) {
        let stop = now().watch(listener)
        const stopUsers = users.watch(() => {
          stop()
          stop = now().watch(listener)
          listener(now().get())
        })
        return () => {
          stop()
          stopUsers()
        }
      },
    }
  }

  const makePart = (name: PropertyKey): unknown => {
    const value = read(name)
    if (isWatchable(value)) return follow(() => read(name))
    if (typeof value !== 'function') throw new TypeError(`perUser: "${String(name)}" is neither state nor an action`)
    return name === 'watch' ? follow(holder).watch : (...inputs: unknown[]) => (read(name) as typeof value)(...inputs)
  }
  /** Made once, because hooks compare them by identity. */
  const parts = new Map<PropertyKey, unknown>()
  return new Proxy({} as H, {
    get(_, name) {
      if (!parts.has(name)) parts.set(name, makePart(name))
      return parts.get(name)
    },
  })
}
