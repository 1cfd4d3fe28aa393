export interface ZoomLimits {
  min: number
  max: number
}

interface View {
  scale: number
  x: number
  y: number
}

const FITTED: View = { scale: 1, x: 0, y: 0 }
const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_SCALE = 2.5

/**
 * Lets the user zoom an element's content with two fingers, a double tap or the mouse wheel, and move it with one
 * finger while it is zoomed. It changes the element's style directly, without waiting for React.
 */
export function followPinch(
  area: HTMLElement,
  content: HTMLElement,
  limits: ZoomLimits,
  onZoom: (zoomed: boolean) => void,
  /** Called for a single tap, when no second one has followed. */
  onTap?: () => void,
) {
  const fingers = new Map<number, { x: number; y: number }>()
  let view = FITTED
  let lastTap = { time: 0, x: 0, y: 0 }
  let hasMoved = false
  let tapTimer: ReturnType<typeof setTimeout> | undefined

  const show = (next: View, isSmooth = false) => {
    const scale = Math.min(limits.max, Math.max(limits.min, next.scale))
    // the edge of the content never moves into the visible area
    const reach = (size: number) => Math.max(0, (size * scale - size) / 2)
    const keep = (value: number, most: number) => Math.min(most, Math.max(-most, value))
    view = { scale, x: keep(next.x, reach(area.clientWidth)), y: keep(next.y, reach(area.clientHeight)) }
    content.style.transition = isSmooth ? 'transform 200ms ease-out' : 'none'
    content.style.transform = `translate(${view.x}px, ${view.y}px) scale(${view.scale})`
    onZoom(view.scale > 1)
  }

  /** Zooms so that the point at `from` moves to `to`. Both are relative to the centre of the area. */
  const zoomAt = (start: View, scale: number, from: { x: number; y: number }, to = from, isSmooth = false) => {
    const ratio = Math.min(limits.max, Math.max(limits.min, scale)) / start.scale
    show({ scale, x: to.x - (from.x - start.x) * ratio, y: to.y - (from.y - start.y) * ratio }, isSmooth)
  }

  const fromMiddle = (point: { x: number; y: number }) => {
    const box = area.getBoundingClientRect()
    return { x: point.x - box.left - box.width / 2, y: point.y - box.top - box.height / 2 }
  }

  const readPinch = () => {
    const [a, b] = [...fingers.values()]
    if (!a || !b) return undefined
    const middle = fromMiddle({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })
    return { middle, distance: Math.max(1, Math.hypot(a.x - b.x, a.y - b.y)) }
  }

  const press = (event: PointerEvent) => {
    clearTimeout(tapTimer)
    if (fingers.size === 0) hasMoved = false
    fingers.set(event.pointerId, event)
  }

  const move = (event: PointerEvent) => {
    const last = fingers.get(event.pointerId)
    if (!last) return
    const before = readPinch()
    fingers.set(event.pointerId, event)
    if (Math.hypot(event.x - last.x, event.y - last.y) > 1) hasMoved = true
    const now = readPinch()
    if (before && now) zoomAt(view, (view.scale * now.distance) / before.distance, before.middle, now.middle)
    else if (view.scale > 1) show({ ...view, x: view.x + event.x - last.x, y: view.y + event.y - last.y })
  }

  const lift = (event: PointerEvent) => {
    if (!fingers.delete(event.pointerId) || fingers.size > 0 || hasMoved || event.type !== 'pointerup') return
    const isSecond =
      event.timeStamp - lastTap.time < DOUBLE_TAP_MS && Math.hypot(event.x - lastTap.x, event.y - lastTap.y) < 30
    lastTap = { time: isSecond ? 0 : event.timeStamp, x: event.x, y: event.y }
    if (!isSecond) {
      if (onTap) tapTimer = setTimeout(onTap, DOUBLE_TAP_MS)
      return
    }
    if (view.scale !== 1) show(FITTED, true)
    else zoomAt(view, DOUBLE_TAP_SCALE, fromMiddle(event), undefined, true)
  }

  const turnWheel = (event: WheelEvent) => {
    event.preventDefault()
    zoomAt(view, view.scale * Math.exp(-event.deltaY / 300), fromMiddle(event))
  }

  const end = new AbortController()
  const { signal } = end
  area.addEventListener('pointerdown', press, { signal })
  // on the window, because a mouse may leave the area while dragging
  window.addEventListener('pointermove', move, { signal })
  window.addEventListener('pointerup', lift, { signal })
  window.addEventListener('pointercancel', lift, { signal })
  area.addEventListener('wheel', turnWheel, { signal, passive: false })
  return {
    reset: () => show(FITTED),
    stop() {
      clearTimeout(tapTimer)
      end.abort()
    },
  }
}
