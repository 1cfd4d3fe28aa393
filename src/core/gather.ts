/**
 * For a question that several occasions ask at about the same moment, such as a start, a return to the front and a new
 * connection. The first is asked at once; those that follow within the time given become one at its end.
 */
export function gather(ask: () => unknown, ms = 2000): () => void {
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
