/** The nearest element around this one that scrolls vertically; undefined if only the page itself does. */
export function findScroller(element: Element | null): HTMLElement | undefined {
  for (let room = element?.parentElement; room; room = room.parentElement)
    if (/auto|scroll/.test(getComputedStyle(room).overflowY)) return room
  return undefined
}
