/**
 * Limits how often something is asked, when several events ask for it at about the same time, such as a start, a return
 * to the app and a new connection. The first call runs at once; all that follow within `ms` become a single one at the
 * end.
 */
export function throttle(ask: () => unknown, ms = 2000): () => void {
  let isResting = false
  let isWanted = false
  return function want() {
    isWanted = isResting
    if (isResting) return
    isResting = true
    ask()
    setTimeout(() => {
      isResting = false
      if (isWanted) want()
    }, ms)
  }
}
