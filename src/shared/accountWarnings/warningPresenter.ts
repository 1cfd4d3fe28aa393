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
  /** Opens the sheet over the whole app; completes when it is gone, fails when no page could carry it. */
  showRestriction(restriction: ChatRestriction): Promise<unknown>
  showSafety(notice: SafetyNotice): Promise<unknown>
  /** A few words, for who has just read the sheet and tries once more. */
  remindOfRestriction(restriction: ChatRestriction): void
}

/**
 * Decides which notices are shown. One answer can reach it several times (as an answer, as its failure, again
 * with the next request), so each family has one sheet at a time and the same notice rests for a while.
 * What comes meanwhile is dropped, not queued; but no refused tap goes without a word.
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

    /** True when the event was a safety notice, also an unreadable one: it is no part of the reply then. */
    handleSafetyEvent(name: string, event: JsonObject): boolean {
      if (name !== 'safety_notice') return false
      const notice = parseSafetyNotice(event.safety_notice ?? event.data ?? event)
      if (notice) presentSafetyNotice(notice)
      return true
    },
  }
}
