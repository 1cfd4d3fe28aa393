import { type StateHolder, stateHolder } from '@/core/holders'
import { asJsonObject, parseJson } from '@/core/json'
import { perUser } from '@/core/perUser'
import { keepWork } from '@/shared/keptWork'
import { createRestoredWork, type RestoredWork } from '@/shared/restoredWork'

/** Files that were chosen for a form: the device keeps only its words. */
const files = perUser(() => {
  const chosen = new Map<string, object>()
  return {
    read: (key: string) => chosen.get(key),
    keep: (key: string, fields: object) => {
      const own = Object.entries(fields).filter(([, value]) => value instanceof File)
      chosen.set(key, Object.fromEntries(own))
    },
  }
})

export interface KeptForm<F extends object> {
  readonly state: StateHolder<F>
  readonly restored: RestoredWork
  /** The service has it now. */
  forget(): Promise<void>
  /** Nobody writes in it any more; it is kept for the next time. */
  close(): void
}

/**
 * The fields of a form in a sheet, which closes before it is saved: what was filled in stands there again at its next
 * opening, until it was saved or its author gives it up.
 */
export async function openKeptForm<F extends object>(key: string, saved: F): Promise<KeptForm<F>> {
  const state = stateHolder(saved)
  const restored = createRestoredWork()
  const closing = new Set<() => void>()
  const onClose = (listener: () => void) => {
    closing.add(listener)
    return () => closing.delete(listener)
  }
  const isChanged = () => Object.entries(state.get()).some(([name, value]) => value !== saved[name as keyof F])
  const words = () => JSON.stringify(state.get(), (_, value) => (value instanceof File ? undefined : value))
  const work = keepWork(
    { onClose },
    { name: () => `micro-store ${key}`, state, write: () => (isChanged() ? words() : undefined) },
  )
  const left = await work.start()
  if (left) {
    state.set({ ...saved, ...asJsonObject(parseJson(left)), ...files.read(key) } as F)
    restored.offer(() => state.set(saved))
  }
  state.watch((fields) => files.keep(key, fields))
  return {
    state,
    restored,
    forget: work.forget,
    close() {
      for (const listener of closing) listener()
    },
  }
}
