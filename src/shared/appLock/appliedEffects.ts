import type { UserPrefs } from '@/core/userPrefs'

const KEY = 'sim_app_lock_applied_effects_v1'
const MOST = 300

/**
 * The messages whose lock or unlock was carried out: each acts once, also when it comes again with a reload or after a
 * restart. On a new installation those that are there already are only noted.
 */
export function createAppliedEffectStore(prefs: UserPrefs) {
  /** Oldest first. */
  const ids = new Set<string>()
  let isFirstUse = false
  let loading: Promise<void> | undefined

  async function load() {
    try {
      const stored = await prefs.readTextList(KEY)
      isFirstUse = stored === undefined
      for (const id of stored ?? []) ids.add(id)
    } catch (error) {
      console.debug('读取应用锁执行记录失败：', error)
    }
  }
  const ensureLoaded = () => {
    loading ??= load()
    return loading
  }

  function add(id: string) {
    isFirstUse = false
    ids.add(id)
    for (const oldest of ids) {
      if (ids.size <= MOST) return
      ids.delete(oldest)
    }
  }

  async function save() {
    try {
      await prefs.write(KEY, [...ids])
    } catch (error) {
      console.debug('保存应用锁执行记录失败：', error)
    }
  }

  return {
    /** Notes the message; false when it was carried out before. */
    async markApplied(messageId: string): Promise<boolean> {
      const id = messageId.trim()
      await ensureLoaded()
      if (!id || ids.has(id)) return false
      add(id)
      void save()
      return true
    },

    /** On first use notes all of them and answers true: then none of them may act. */
    async seed(messageIds: readonly string[]): Promise<boolean> {
      await ensureLoaded()
      if (!isFirstUse) return false
      for (const id of messageIds) if (id.trim()) add(id.trim())
      isFirstUse = false
      await save()
      return true
    },
  }
}
