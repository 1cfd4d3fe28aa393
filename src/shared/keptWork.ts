import { onAppLifecycle } from '@/core/appLife'
import type { Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { type UserPrefs, userPrefs } from '@/core/userPrefs'
import { showToast } from '@/ui/feedback'
import { dropFiles } from './keptFiles'
import { findLeftPlaces, type KeptPlace, placesOf, takeEmptyPlace, takePlace } from './keptPlace'

const SAVE_AFTER_MS = 800

interface KeptWorkOptions {
  /** The form's name. If it changes, for example because a draft gets its id, call `update()` at once. */
  readonly name: () => string
  /** Changes whenever the form does. */
  readonly state: Watchable<unknown>
  /** The text to store; undefined if nothing would be lost. `writeWithFiles` also stores pictures. */
  readonly write: () => string | undefined
}

export interface KeptWork {
  /** Returns what was left in this form the last time. From now on its content is stored. */
  start(): Promise<string | undefined>
  /** Stores the current state at once, for example after saving, because the app may be about to close. */
  update(): Promise<void>
  /** Removes the stored content, because it was discarded or sent. Later changes are stored again. */
  forget(): Promise<void>
  /**
   * Call this when the user leaves the form without being asked whether to save it. `words` replace the usual message,
   * for a form of which a part was just saved.
   */
  tellUnsaved(words?: string): Promise<void>
}

export const tellUnsaved = (words = '刚才的内容还没有保存，再打开时还在') => showToast(words)

const keyFor = (name: string) => `kept_work_v1:${name}`

async function removeWork(own: UserPrefs, key: string): Promise<void> {
  const text = await own.readText(key)
  await own.remove(key)
  dropFiles(text)
}

/** For a form that won't be opened again, for example because its draft was deleted. */
export async function forgetWork(name: string): Promise<void> {
  const own = userPrefs()
  await Promise.all(placesOf(keyFor(name)).map((key) => removeWork(own, key))).catch(() => {})
}

/** Leaves text for a form that is opened later. Other text that waits there isn't overwritten. */
export async function leaveWork(name: string, text: string, own = userPrefs()): Promise<void> {
  const { key, release } = await takeEmptyPlace(own, keyFor(name))
  await own.write(key, text).finally(release)
}

/** Forms of this tab that are still being stored after they were closed. The same form waits for that. */
const leaving = new Map<string, Promise<unknown>>()

export interface LeftWork {
  /** The name of its form, without `beginning`. */
  readonly name: string
  /** Like `name`, but different for each tab that had this form open. */
  readonly place: string
  readonly text: string
  forget(): Promise<void>
}

/** Finds what was left in forms whose names begin with `beginning`, in case nothing leads to them any more. */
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
 * Stores a long form on the device while the user fills it in. So nothing is lost by a crash, the end of the session,
 * or a failed save. When the form is opened again, it restores the content and tells the user.
 */
export function keepWork(page: Pick<Page, 'onClose'>, { name, state, write }: KeptWorkOptions): KeptWork {
  // opened only once, because at the end of a session the page closes when the user is already signed out
  const own = userPrefs()
  let place: (KeptPlace & { readonly name: string }) | undefined
  let stored: string | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  const stops: (() => void)[] = []
  let isLeft = false
  /** Until then the stored content hasn't been read, so it must not be overwritten. */
  let isStarted = false
  /** Writes happen one after the other, so that removed content doesn't come back. */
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
      // the form was changed while this was reading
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
    async tellUnsaved(words) {
      if (isStarted) await save()
      if (stored !== undefined) tellUnsaved(words)
    },
  }
}
