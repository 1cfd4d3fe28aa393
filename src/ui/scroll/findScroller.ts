/** The room around an element that scrolls up and down; nothing when that is the page itself. */
export function findScroller(element: Element | null): HTMLElement | undefined {
  for (let room = element?.parentElement; room; room = room.parentElement)
    if (/auto|scroll/.test(getComputedStyle(room).overflowY)) return room
  return undefined
}
