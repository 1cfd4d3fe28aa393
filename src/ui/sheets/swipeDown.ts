interface Swipe {
  readonly x: number
  readonly y: number
  readonly target: Element
  lastY: number
  lastTime: number
  speed: number
  taken: boolean
}

/** Whether an element inside the sheet can still scroll up, or uses the movement itself. */
function isWantedInside(target: Element, panel: Element): boolean {
  for (let at: Element | null = target; at && at !== panel; at = at.parentElement) {
    if (at.scrollTop > 0 || at.matches('input[type="range"], [data-keeps-drag]')) return true
  }
  return false
}

/**
 * Lets the user pull a sheet down. Lists inside scroll first: only a pull that starts at their top moves the sheet.
 * `moved` gets the distance in pixels, `released` whether it was far or fast enough to close the sheet.
 */
export function followSwipeDown(
  panel: HTMLElement,
  moved: (way: number) => void,
  released: (closes: boolean) => void,
): () => void {
  let swipe: Swipe | undefined

  const begin = (target: EventTarget | null, x: number, y: number, time: number) => {
    if (target instanceof Element) swipe = { x, y, target, lastY: y, lastTime: time, speed: 0, taken: false }
  }
  const move = (x: number, y: number, time: number): boolean => {
    if (!swipe) return false
    const way = y - swipe.y
    if (!swipe.taken) {
      if (Math.abs(way) < 6 && Math.abs(x - swipe.x) < 6) return false
      if (way < Math.abs(x - swipe.x) || isWantedInside(swipe.target, panel)) {
        swipe = undefined
        return false
      }
      swipe.taken = true
    }
    swipe.speed = ((y - swipe.lastY) / Math.max(1, time - swipe.lastTime)) * 1000
    swipe.lastY = y
    swipe.lastTime = time
    moved(Math.max(0, way))
    return true
  }
  const end = (cancelled: boolean) => {
    const last = swipe
    swipe = undefined
    if (!last?.taken) return
    released(!cancelled && (last.speed > 700 || (last.speed > -100 && last.lastY - last.y > panel.offsetHeight / 3)))
  }

  const stop = new AbortController()
  const { signal } = stop
  const onTouchStart = (event: TouchEvent) => {
    const [touch, second] = event.touches
    if (touch && !second) begin(event.target, touch.clientX, touch.clientY, event.timeStamp)
    else end(true)
  }
  const onTouchMove = (event: TouchEvent) => {
    const touch = event.touches[0]
    // a scroll that has begun can't be prevented any more
    if (touch && event.cancelable && move(touch.clientX, touch.clientY, event.timeStamp)) event.preventDefault()
  }
  panel.addEventListener('touchstart', onTouchStart, { signal, passive: true })
  panel.addEventListener('touchmove', onTouchMove, { signal, passive: false })
  panel.addEventListener('touchend', () => end(false), { signal })
  panel.addEventListener('touchcancel', () => end(true), { signal })

  // With a mouse only the handle can be dragged: elsewhere it selects text and presses buttons.
  const onMouseDown = (event: MouseEvent) => {
    if (!(event.target instanceof Element) || !event.target.closest('[data-sheet-handle]')) return
    begin(event.target, event.clientX, event.clientY, event.timeStamp)
    const drag = new AbortController()
    const options = { signal: AbortSignal.any([signal, drag.signal]) }
    window.addEventListener('mousemove', (now) => move(now.clientX, now.clientY, now.timeStamp), options)
    const onMouseUp = () => {
      drag.abort()
      end(false)
    }
    window.addEventListener('mouseup', onMouseUp, options)
  }
  panel.addEventListener('mousedown', onMouseDown, { signal })
  return () => stop.abort()
}
