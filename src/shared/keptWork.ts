import { onAppLifecycle } from '@/core/appLife'
import type { Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { userPrefs } from '@/core/userPrefs'

const SAVE_AFTER_MS = 800

interface KeptWorkOptions {
  /** Which form of this user it is. It may change, as when a draft gets its id. */
  readonly name: () => string
  /** Whatever changes when somebody writes. */
  readonly state: Watchable<unknown>
  /** Nothing when there is nothing to lose. */
  readonly write: () => string | undefined
}

export interface KeptWork {
  /** What was left here the last time. From then on the work is kept. */
  start(): Promise<string | undefined>
  /** Looks again at what there is to lose, as when the service has it now. */
  update(): void
  /** It was given up, or is finished. What is written after that is kept again. */
  forget(): Promise<void>
}

const keyFor = (name: string) => `kept_work_v1:${name}`

/** For a form that nobody will open again, as when its draft was deleted. */
export const forgetWork = (name: string): Promise<void> =>
  userPrefs()
    .remove(keyFor(name))
    .catch(() => {})

/**
 * Keeps a long form on the device while it is written, so that neither a crash nor the end of a session, nor leaving
 * after a failed save costs what was typed. Whoever opens the form again puts it back, and says so.
 */
export function keepWork(page: Pick<Page, 'onClose'>, { name, state, write }: KeptWorkOptions): KeptWork {
  // opened once: at the end of a session the page closes after the user is gone
  const own = userPrefs()
  let stored: { key: string; text: string } | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  /** One after the other, so that nothing comes back that was just forgotten. */
  let steps: Promise<void> = Promise.resolve()

  const put = (text: string | undefined): Promise<void> => {
    clearTimeout(timer)
    timer = undefined
    steps = steps
      .then(async () => {
        const key = keyFor(name())
        if (stored?.key === key && stored.text === text) return
        if (stored && (stored.key !== key || text === undefined)) await own.remove(stored.key)
        stored = text === undefined ? undefined : { key, text }
        if (stored) await own.write(key, stored.text)
      })
      .catch((error) => console.debug('保存未完成的内容失败：', error))
    return steps
  }
  const save = () => put(write())

  return {
    async start() {
      const key = keyFor(name())
      const text = await own.readText(key)
      if (text !== undefined) stored = { key, text }
      const stops = [
        state.watch(() => {
          timer ??= setTimeout(save, SAVE_AFTER_MS)
        }),
        onAppLifecycle((life) => {
          if (life !== 'resumed' && timer !== undefined) save()
        }),
      ]
      page.onClose(() => {
        for (const stop of stops) stop()
        if (timer !== undefined) save()
      })
      return text
    },
    update: save,
    forget: () => put(undefined),
  }
}
