import { dropNextClick } from '../dropNextClick'

/** A click moves a little. */
const SLACK = 8
/** A mouse that has rested longer than this carries an item instead. */
const REST = 300

function findRow(element: Element | null): Element | undefined {
  for (let row = element; row; row = row.parentElement)
    if (row.scrollWidth > row.clientWidth && /auto|scroll/.test(getComputedStyle(row).overflowX)) return row
  return undefined
}

/** Lets a mouse pull rows that scroll sideways, as a finger does. Without it only few people would find their end. */
export function pullRowsByMouse() {
  window.addEventListener('pointerdown', ({ target, pointerType, button, clientX, timeStamp }) => {
    if (pointerType !== 'mouse' || button !== 0 || !(target instanceof Element)) return
    const canSelectText = getComputedStyle(target).webkitUserSelect === 'text'
    const row = canSelectText ? undefined : findRow(target)
    if (!row) return

    const origin = row.scrollLeft
    let isPulling = false
    const press = new AbortController()
    const { signal } = press
    const move = (now: PointerEvent) => {
      const way = now.clientX - clientX
      if (!isPulling && Math.abs(way) < SLACK) return
      if (!isPulling && now.timeStamp - timeStamp > REST) return press.abort()
      isPulling = true
      row.scrollLeft = origin - way
    }
    const end = () => {
      press.abort()
      if (isPulling) dropNextClick()
    }
    window.addEventListener('pointermove', move, { signal })
    window.addEventListener('pointerup', end, { signal })
    window.addEventListener('pointercancel', end, { signal })
  })
}
