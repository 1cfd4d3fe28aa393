import { onAppLifecycle } from '@/core/appLife'
import type { Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { type UserPrefs, userPrefs } from '@/core/userPrefs'
import { dropFiles } from './keptFiles'
import { findLeftPlaces, type KeptPlace, placesOf, takeEmptyPlace, takePlace } from './keptPlace'

const SAVE_AFTER_MS = 800

interface KeptWorkOptions {
  /**
   * Which form of this user it is. It may change, as when a draft gets its id: call `update()` then, for an app that is on
   * its way out has no time to move its work.
   */
  readonly name: () => string
  /** Whatever changes when somebody writes. */
  readonly state: Watchable<unknown>
  /** Nothing when there is nothing to lose. With `writeWithFiles` the pictures are kept, too. */
  readonly write: () => string | undefined
}

export interface KeptWork {
  /** What was left here the last time. From then on the work is kept. */
  start(): Promise<string | undefined>
  /** Looks again at what there is to lose, as when the service has it now. At once: the app may be on its way out. */
  update(): Promise<void>
  /** It was given up, or is finished. What is written after that is kept again. */
  forget(): Promise<void>
}

const keyFor = (name: string) => `kept_work_v1:${name}`

async function removeWork(own: UserPrefs, key: string): Promise<void> {
  const text = await own.readText(key)
  await own.remove(key)
  dropFiles(text)
}

/** For a form that nobody will open again, as when its draft was deleted. */
export async function forgetWork(name: string): Promise<void> {
  const own = userPrefs()
  await Promise.all(placesOf(keyFor(name)).map((key) => removeWork(own, key))).catch(() => {})
}

/** Leaves words that had no room elsewhere for a form that opens later. What waits there already stays. */
export async function leaveWork(name: string, text: string, own = userPrefs()): Promise<void> {
  const { key, release } = await takeEmptyPlace(own, keyFor(name))
  await own.write(key, text).finally(release)
}

/** Forms of this tab that are being left: whoever opens the same one again finds what was written there. */
const leaving = new Map<string, Promise<unknown>>()

export interface LeftWork {
  /** That of its form, without the beginning that was asked for. */
  readonly name: string
  /** The same, but another one for each tab that had this form open. */
  readonly place: string
  readonly text: string
  forget(): Promise<void>
}

/** What was left in forms whose names begin so, for whoever asks whether anything still leads there. */
export async function findLeftWork(beginning: string): Promise<LeftWork[]> {
  await Promise.all(leaving.values())
  const own = userPrefs()
  const start = keyFor(beginning)
  return (await findLeftPlaces(own, start)).map(({ key, text }) => {
    const place = key.slice(start.length)
    return { name: place.replace(/~\d$/, ''), place, text, forget: () => removeWork(own, key) }
  })
}

/**
 * Keeps a long form on the device while it is written, so that neither a crash nor the end of a session, nor leaving
 * after a failed save costs what was typed. Whoever opens the form again puts it back, and says so.
 */
export function keepWork(page: Pick<Page, 'onClose'>, { name, state, write }: KeptWorkOptions): KeptWork {
  // opened once: at the end of a session the page closes after the user is gone
  const own = userPrefs()
  let place: (KeptPlace & { readonly name: string }) | undefined
  let stored: string | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  const stops: (() => void)[] = []
  let isLeft = false
  /** Before that, the last work hasn't been read, and nothing may be written over it. */
  let isStarted = false
  /** One after the other, so that nothing comes back that was just forgotten. */
  let steps: Promise<void> = Promise.resolve()

  async function findPlace(): Promise<KeptPlace> {
    const key = keyFor(name())
    if (place?.name === key) return place
    await leaving.get(key)
    place = { ...(await (place ? takeEmptyPlace : takePlace)(own, key)), name: key }
    if (isLeft) place.release()
    return place
  }

  const put = (text: string | undefined): Promise<void> => {
    clearTimeout(timer)
    timer = undefined
    steps = steps
      .then(async () => {
        const before = place
        const { key } = await findPlace()
        if (before?.key === key && stored === text) return
        if (before && stored !== undefined && (before.key !== key || text === undefined)) await own.remove(before.key)
        if (before?.key !== key) before?.release()
        const last = stored
        stored = text
        if (text !== undefined) await own.write(key, text)
        dropFiles(last, text)
      })
      .catch((error) => console.debug('保存未完成的内容失败：', error))
    return steps
  }
  const save = () => put(write())
  const stopWatching = () => {
    for (const stop of stops) stop()
  }

  page.onClose(() => {
    stopWatching()
    if (timer !== undefined) save()
    isLeft = true
    if (!place) return
    const { name } = place
    const left = steps.then(() => place?.release())
    leaving.set(name, left)
    void left.then(() => leaving.get(name) === left && leaving.delete(name))
  })

  return {
    async start() {
      const { text } = await findPlace()
      stored = text
      isStarted = true
      const saveSoon = () => {
        timer ??= setTimeout(save, SAVE_AFTER_MS)
      }
      // written, or given back by somebody else, while this was read
      if (write() !== undefined) saveSoon()
      stops.push(
        state.watch(saveSoon),
        onAppLifecycle((life) => {
          if (life !== 'resumed' && timer !== undefined) save()
        }),
      )
      if (isLeft) stopWatching()
      return text
    },
    update: async () => (isStarted ? save() : undefined),
    forget: () => put(undefined),
  }
}
