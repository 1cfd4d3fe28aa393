import { type StateHolder, stateHolder } from '@/core/holders'
import { asJsonObject } from '@/core/json'
import { showToast } from '@/ui/feedback'
import { readWithFiles, writeWithFiles } from './keptFiles'
import { keepWork } from './keptWork'
import { createRestoredWork, type RestoredWork } from './restoredWork'

export interface KeptForm<F extends object> {
  readonly state: StateHolder<F>
  readonly restored: RestoredWork
  /** There is something in it that isn't saved. */
  isChanged(): boolean
  /** The service has it now. */
  forget(): Promise<void>
  /** Nobody writes in it any more; it is kept for the next time. */
  close(): void
}

/**
 * Has somebody fill in such a form; answers nothing when it was closed without saving, and says so then: the words in it
 * look as if they counted.
 */
export async function fillIn<F extends object, R>(
  name: string,
  saved: F,
  ask: (kept: KeptForm<F>) => Promise<R | undefined>,
): Promise<R | undefined> {
  const kept = await openKeptForm(name, saved)
  const answer = await ask(kept)
  if (answer !== undefined) void kept.forget()
  else if (kept.isChanged()) showToast('刚才的内容还没有保存，再打开时还在')
  kept.close()
  return answer
}

/**
 * The fields of a form in a sheet, which closes before it is saved: what was filled in and picked stands there again at
 * its next opening, until it was saved or its author gives it up. `saved` is what it begins with otherwise.
 */
export async function openKeptForm<F extends object>(name: string, saved: F): Promise<KeptForm<F>> {
  const state = stateHolder(saved)
  const restored = createRestoredWork()
  const closing = new Set<() => void>()
  const onClose = (listener: () => void) => {
    closing.add(listener)
    return () => closing.delete(listener)
  }
  // the others may be saved from another device before this form opens again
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
