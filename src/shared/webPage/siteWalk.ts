/**
 * Knows whether "←" has an earlier page of the site to show, from its load events alone: nothing else of another site can
 * be seen. Where a step back would show nothing new (from an anchor, or to a page that sends on again) there is none, so
 * that "←" leads out in the end.
 */
export function createSiteWalk() {
  let hasMore = false
  let isLedBack = false
  return {
    /** `isTouched` when somebody has touched the site since it opened or was led back: it may also go on by itself. */
    noteLoad(isTouched: boolean) {
      hasMore = isTouched || isLedBack
      isLedBack = false
    },
    /** Whether to take a step back; otherwise the way leads out. */
    leadBack(): boolean {
      isLedBack = hasMore
      hasMore = false
      return isLedBack
    },
  }
}
