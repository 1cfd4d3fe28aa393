import { flushSync } from 'react-dom'
import { haptic } from '@/platform/phone'

interface ReorderOptions {
  readonly axis: 'x' | 'y'
  /** The list is drawn in its new order before this returns. */
  onMove(from: number, to: number): void
  /** Where an item can be taken; all of it unless given. */
  readonly handle?: string
}

const LONG = 380
const SLACK = 8
/** From how far the edge the list scrolls along, and how quickly. */
const EDGE = 40
const SCROLL_STEP = 7

const CALM = 'transform 160ms ease'

/** The end of a carrying is no tap. Not every browser makes one of it, and the next one counts again. */
function dropNextClick() {
  const stop = new AbortController()
  window.addEventListener('click', (event) => event.stopPropagation(), { capture: true, signal: stop.signal })
  setTimeout(() => stop.abort(), 60)
}

/**
 * Lets a finger that has rested on an item of a scrolling list carry it to another place. The items are the list's
 * children; while one moves, the others make room by transforms alone.
 */
export function followReorder(list: HTMLElement, { axis, onMove, handle }: ReorderOptions): () => void {
  const isAcross = axis === 'x'
  const pointOf = (event: PointerEvent) => (isAcross ? event.clientX : event.clientY)
  const scrolled = () => (isAcross ? list.scrollLeft : list.scrollTop)
  const move = (item: HTMLElement, way: number, more = '') => {
    item.style.transform = way || more ? `translate${axis.toUpperCase()}(${way}px)${more}` : ''
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  let drop = () => {}

  function lift(from: number, item: HTMLElement, pointer: PointerEvent) {
    const items = [...list.children] as HTMLElement[]
    const spans = items.map((other) => {
      const start = isAcross ? other.offsetLeft : other.offsetTop
      const size = isAcross ? other.offsetWidth : other.offsetHeight
      return { start, size, middle: start + size / 2 }
    })
    const own = spans[from]
    const [first, second] = spans
    if (!own || !first || !second) return
    const step = own.size + second.start - first.start - first.size
    const [origin, scrollOrigin] = [pointOf(pointer), scrolled()]
    let [last, to, frame] = [origin, from, 0]
    haptic('selection')
    for (const other of items) other.style.transition = other === item ? '' : CALM
    item.style.zIndex = '1'
    item.dataset.lifted = ''

    const place = () => {
      const way = last - origin + scrolled() - scrollOrigin
      to = spans.filter(({ middle }, index) => index !== from && middle < own.middle + way).length
      for (const [index, other] of items.entries()) {
        const shift = index > from && index <= to ? -step : index < from && index >= to ? step : 0
        if (other === item) move(other, way, ' scale(1.08)')
        else move(other, shift)
      }
    }
    const scrollAlong = () => {
      const { left, right, top, bottom } = list.getBoundingClientRect()
      const [low, high] = isAcross ? [left, right] : [top, bottom]
      const way = last < low + EDGE ? -SCROLL_STEP : last > high - EDGE ? SCROLL_STEP : 0
      if (way) {
        list.scrollBy(isAcross ? way : 0, isAcross ? 0 : way)
        place()
      }
      frame = requestAnimationFrame(scrollAlong)
    }
    frame = requestAnimationFrame(scrollAlong)
    place()

    const carry = new AbortController()
    const { signal } = carry
    const end = (isDropped: boolean) => {
      carry.abort()
      dropNextClick()
      cancelAnimationFrame(frame)
      drop = () => {}
      // In one step, or the items would fly to their places a second time.
      if (isDropped && to !== from) flushSync(() => onMove(from, to))
      for (const other of items) Object.assign(other.style, { transition: '', transform: '', zIndex: '' })
      delete item.dataset.lifted
    }
    drop = () => end(false)
    window.addEventListener(
      'pointermove',
      (event) => {
        last = pointOf(event)
        place()
      },
      { signal },
    )
    window.addEventListener('pointerup', () => end(true), { signal })
    window.addEventListener('pointercancel', () => end(false), { signal })
    // the list must not scroll under the finger
    list.addEventListener('touchmove', (event) => event.preventDefault(), { signal, passive: false })
  }

  const stop = new AbortController()
  const { signal } = stop
  list.addEventListener(
    'pointerdown',
    (event) => {
      const { target, isPrimary, button, clientX: x, clientY: y } = event
      clearTimeout(timer)
      if (!isPrimary || button !== 0 || !(target instanceof Element) || (handle && !target.closest(handle))) return
      const from = [...list.children].findIndex((item) => item.contains(target))
      const item = list.children[from]
      if (!(item instanceof HTMLElement)) return
      const rest = new AbortController()
      const give = () => {
        clearTimeout(timer)
        rest.abort()
      }
      timer = setTimeout(() => {
        give()
        lift(from, item, event)
      }, LONG)
      const options = { signal: AbortSignal.any([signal, rest.signal]) }
      window.addEventListener(
        'pointermove',
        (now) => Math.hypot(now.clientX - x, now.clientY - y) > SLACK && give(),
        options,
      )
      for (const name of ['pointerup', 'pointercancel'] as const) window.addEventListener(name, give, options)
    },
    { signal },
  )
  list.addEventListener(
    'contextmenu',
    // text fields inside an item need their own menu, for pasting
    (event) => {
      if (!handle || (event.target instanceof Element && event.target.closest(handle))) event.preventDefault()
    },
    { signal },
  )
  return () => {
    clearTimeout(timer)
    drop()
    stop.abort()
  }
}
