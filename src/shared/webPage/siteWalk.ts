/**
 * Decides whether "←" goes back within a foreign site or closes it. The app only sees the site's load events. If a step
 * back loads nothing (because it leads to an anchor) or is followed by a redirect, the next "←" closes the site, so
 * that users can always leave it.
 */
export function createSiteWalk() {
  let hasMore = false
  let isLedBack = false
  return {
    /**
     * `isTouched`: whether the user has touched the site since it was opened or went back. Otherwise it may have moved
     * on by itself.
     */
    noteLoad(isTouched: boolean) {
      hasMore = isTouched || isLedBack
      isLedBack = false
    },
    /** Returns true if "←" must go back within the site, and false if it must close it. */
    leadBack(): boolean {
      isLedBack = hasMore
      hasMore = false
      return isLedBack
    },
  }
}
