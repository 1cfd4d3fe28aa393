import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, textOf } from '@/core/json'
import { settings } from '@/core/settings'
import { devicePrefs, type Prefs } from '@/platform/prefs'

const STORED_UNDER = 'avatar_frame.animated_urls.v1'

/**
 * The app itself knows the oldest animated frame, because that is older than the field for it in profiles. Its picture
 * is in the object storage, beside the still one.
 */
function findFirstFrame(key: string): string {
  const storage = settings.mediaHosts.find((host) => !host.startsWith('.'))
  if (!storage) return ''
  const frame = `https://${storage}/avatar-frames/stardust_halo`
  return key === 'stardust_halo' || key === `${frame}_static_300.png` ? `${frame}_animated_300.webp` : ''
}

/**
 * Remembers which animated picture belongs to which frame. Only profiles contain both. Posts, comments and rankings
 * contain only the id or URL of the still frame.
 */
export function createAnimatedFrames(store: Pick<Prefs, 'readText' | 'write'>, findBuiltIn = findFirstFrame) {
  const known = stateHolder<ReadonlyMap<string, string>>(new Map())
  let restoring: Promise<void> | undefined

  /** What was learnt since the start is newer than the stored pairs, so it replaces them. */
  async function restore() {
    try {
      const stored = asJsonObject(JSON.parse((await store.readText(STORED_UNDER)) ?? '{}')) ?? {}
      const pairs = Object.entries(stored).map(([key, value]) => [key.trim(), textOf(value).trim()] as const)
      known.set((learnt) => new Map([...pairs.filter(([key, value]) => key && value), ...learnt]))
    } catch {
      // Without the stored pairs, frames are only still until their profiles are loaded again.
    }
  }
  const restoreOnce = () => {
    restoring ??= restore()
    return restoring
  }

  return {
    state: known as Watchable<ReadonlyMap<string, string>>,

    resolve(frameId: string | undefined, frameUrl: string | undefined): string {
      void restoreOnce()
      for (const key of [textOf(frameId).trim(), textOf(frameUrl).trim()]) {
        const found = key && (known.get().get(key) ?? findBuiltIn(key))
        if (found) return found
      }
      return ''
    },

    async learn(frameId: string | undefined, frameUrl: string | undefined, animatedUrl: string | undefined) {
      const animated = textOf(animatedUrl).trim()
      const keys = [textOf(frameId).trim(), textOf(frameUrl).trim()].filter(Boolean)
      if (!animated || keys.every((key) => known.get().get(key) === animated)) return
      known.set((before) => new Map([...before, ...keys.map((key) => [key, animated] as const)]))
      // Writing before the stored pairs are read would lose them.
      await restoreOnce()
      await store.write(STORED_UNDER, JSON.stringify(Object.fromEntries(known.get())))
    },
  }
}

export const animatedFrames = createAnimatedFrames(devicePrefs)
