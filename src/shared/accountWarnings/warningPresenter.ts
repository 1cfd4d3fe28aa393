import {
  type ChatRestriction,
  parseSafetyNotice,
  RESTRICTION_CODES,
  restrictionFromStreamError,
  type SafetyNotice,
} from '@/core/accountWarnings'
import type { JsonObject } from '@/core/json'

const RESTRICTION_WINDOW = 20_000
const SAFETY_WINDOW = 120_000
const FORGET_AFTER = 600_000

export interface WarningScreen {
  /** Opens a sheet over the whole app. Resolves when it is closed, or if there is no page that could show it. */
  showRestriction(restriction: ChatRestriction): Promise<unknown>
  showSafety(notice: SafetyNotice): Promise<unknown>
  /** Shows a short message instead, because the user has just read the sheet. */
  remindOfRestriction(restriction: ChatRestriction): void
}

/**
 * Decides which warnings are shown. The same one can arrive several times: in an answer, in the error made from it, and
 * with the next request. So only one sheet of each kind is open at a time, and the same warning isn't repeated for a
 * while. Other warnings are dropped, but a repeated restriction still shows a short message, because the user's action
 * was refused.
 */
export function createWarningPresenter(screen: WarningScreen, now = Date.now) {
  const recentNotices = new Map<string, number>()
  const busy = { restriction: false, safety: false }

  function shouldSuppress(key: string, window: number): boolean {
    const time = now()
    for (const [known, shownAt] of recentNotices) if (time - shownAt > FORGET_AFTER) recentNotices.delete(known)
    const shownAt = recentNotices.get(key)
    if (shownAt !== undefined && time - shownAt < window) return true
    recentNotices.set(key, time)
    return false
  }

  async function show(family: keyof typeof busy, label: string, open: () => Promise<unknown>) {
    busy[family] = true
    try {
      await open()
    } catch (error) {
      console.warn(`${label} 展示失败: ${error instanceof Error ? error.name : typeof error}`)
    } finally {
      busy[family] = false
    }
  }

  function presentRestriction(restriction: ChatRestriction) {
    if (busy.restriction) return
    if (shouldSuppress(`restriction|${RESTRICTION_CODES[restriction.kind]}`, RESTRICTION_WINDOW))
      return screen.remindOfRestriction(restriction)
    void show('restriction', '[处罚提示]', () => screen.showRestriction(restriction))
  }

  function presentSafetyNotice(notice: SafetyNotice) {
    if (busy.safety) return
    if (shouldSuppress(`safety|${notice.type}|${notice.title}|${notice.text}`, SAFETY_WINDOW)) return
    void show('safety', '[安全提示]', () => screen.showSafety(notice))
  }

  return {
    presentRestriction,
    presentSafetyNotice,

    /** For an "error" event of a reply stream. */
    checkStreamRestriction(event: JsonObject) {
      const restriction = restrictionFromStreamError(event)
      if (restriction) presentRestriction(restriction)
    },

    /** Returns true if the event is a safety notice, even an unreadable one. It isn't part of the reply then. */
    handleSafetyEvent(name: string, event: JsonObject): boolean {
      if (name !== 'safety_notice') return false
      const notice = parseSafetyNotice(event.safety_notice ?? event.data ?? event)
      if (notice) presentSafetyNotice(notice)
      return true
    },
  }
}
