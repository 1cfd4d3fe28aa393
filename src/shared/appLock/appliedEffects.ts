import type { UserPrefs } from '@/core/userPrefs'

const KEY = 'sim_app_lock_applied_effects_v1'
const MOST = 300

/**
 * Remembers which messages have locked or unlocked an app, so that they don't do it again after a reload or a restart.
 * On a new installation, the existing messages are stored without being carried out.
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
    /** Stores the message. Returns false if it was stored before. */
    async markApplied(messageId: string): Promise<boolean> {
      const id = messageId.trim()
      await ensureLoaded()
      if (!id || ids.has(id)) return false
      add(id)
      void save()
      return true
    },

    /** On a new installation, stores these messages and returns true. They must not be carried out then. */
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
