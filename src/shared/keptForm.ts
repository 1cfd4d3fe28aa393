import { type StateHolder, stateHolder } from '@/core/holders'
import { asJsonObject } from '@/core/json'
import { readWithFiles, writeWithFiles } from './keptFiles'
import { keepWork, tellUnsaved } from './keptWork'
import { createRestoredWork, type RestoredWork } from './restoredWork'

export interface KeptForm<F extends object> {
  readonly state: StateHolder<F>
  readonly restored: RestoredWork
  /** Whether it contains something that isn't saved. */
  isChanged(): boolean
  /** Call this after saving. */
  forget(): Promise<void>
  /** The sheet was closed. The content stays for its next opening. */
  close(): void
}

/**
 * Opens a form in a sheet with `ask`. If the user closes it without saving, this returns undefined and tells them that
 * the content isn't saved yet.
 */
export async function fillIn<F extends object, R>(
  name: string,
  saved: F,
  ask: (kept: KeptForm<F>) => Promise<R | undefined>,
): Promise<R | undefined> {
  const kept = await openKeptForm(name, saved)
  const answer = await ask(kept)
  if (answer !== undefined) void kept.forget()
  else if (kept.isChanged()) tellUnsaved()
  kept.close()
  return answer
}

/**
 * The fields of a form in a sheet. Unsaved changes are restored when it is opened again, until they are saved or
 * discarded. `saved` contains the values without such changes.
 */
export async function openKeptForm<F extends object>(name: string, saved: F): Promise<KeptForm<F>> {
  const state = stateHolder(saved)
  const restored = createRestoredWork()
  const closing = new Set<() => void>()
  const onClose = (listener: () => void) => {
    closing.add(listener)
    return () => closing.delete(listener)
  }
  // only these are stored, because another device may save the other fields before this form opens again
  const findChanged = () => Object.entries(state.get()).filter(([key, value]) => value !== saved[key as keyof F])
  const isChanged = () => findChanged().length > 0
  const work = keepWork(
    { onClose },
    {
      name: () => name,
      state,
      write: () => (isChanged() ? writeWithFiles(Object.fromEntries(findChanged())) : undefined),
    },
  )
  const left = await work.start()
  if (left) {
    state.set({ ...saved, ...asJsonObject(await readWithFiles(left)) })
    restored.offer(() => state.set(saved))
  }
  return {
    state,
    restored,
    isChanged,
    forget: work.forget,
    close() {
      for (const listener of closing) listener()
    },
  }
}
