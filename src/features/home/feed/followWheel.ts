const NEXT_TURN = 600
const SAME_TURN = 150

/**
 * Moves by one page for each turn of the mouse wheel. One notch alone is so short that the browser would snap back.
 * Events that a touchpad sends after the fingers have left it belong to the same turn.
 */
export function followWheel(strip: HTMLElement, turn: (direction: 1 | -1) => void): () => void {
  let lastEvent = 0
  let lastTurn = 0
  const onWheel = (event: WheelEvent) => {
    if (event.ctrlKey || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return
    event.preventDefault()
    const { timeStamp } = event
    const isNew = timeStamp - lastEvent > SAME_TURN || timeStamp - lastTurn > NEXT_TURN
    lastEvent = timeStamp
    if (!isNew) return
    lastTurn = timeStamp
    turn(event.deltaY > 0 ? 1 : -1)
  }
  strip.addEventListener('wheel', onWheel, { passive: false })
  return () => strip.removeEventListener('wheel', onWheel)
}
