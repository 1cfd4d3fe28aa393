import { type StateHolder, stateHolder } from '@/core/holders'
import { asJsonObject, parseJson, readText } from '@/core/json'
import { keepWork } from '@/shared/keptWork'
import { createRestoredWork, type RestoredWork } from '@/shared/restoredWork'
import { keptFiles } from './keptFiles'

export interface KeptForm<F extends object> {
  readonly state: StateHolder<F>
  readonly restored: RestoredWork
  /** The service has it now. */
  forget(): Promise<void>
  /** Nobody writes in it any more; it is kept for the next time. */
  close(): void
}

const filesIn = (fields: object): File[] => Object.values(fields).filter((value) => value instanceof File)

const writeFields = (fields: object): string =>
  JSON.stringify(fields, (_, value) => (value instanceof File ? { file: keptFiles.keep(value) } : value))

async function readFields(text: string): Promise<object> {
  const fields = Object.entries(asJsonObject(parseJson(text)) ?? {}).map(async ([name, value]) => {
    const file = readText(asJsonObject(value)?.file)
    return [name, file ? await keptFiles.find(file) : value] as const
  })
  return Object.fromEntries(await Promise.all(fields))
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
  const work = keepWork(
    { onClose },
    { name: () => `micro-store ${key}`, state, write: () => (isChanged() ? writeFields(state.get()) : undefined) },
  )
  const left = await work.start()
  if (left) {
    state.set({ ...saved, ...(await readFields(left)) } as F)
    restored.offer(() => state.set(saved))
  }
  let files = filesIn(state.get())
  function keepFiles(now: File[]) {
    for (const file of files) if (!now.includes(file)) keptFiles.drop(keptFiles.keep(file))
    files = now
    // at once, not with the next words: it takes a while
    files.map(keptFiles.keep)
  }
  state.watch((fields) => keepFiles(filesIn(fields)))
  return {
    state,
    restored,
    async forget() {
      await work.forget()
      keepFiles([])
    },
    close() {
      for (const listener of closing) listener()
    },
  }
}
