import { findScroller } from '../scroll/findScroller'
import { findClearTop, HINDRANCE } from './findClearTop'

const CONTROL = 'a, button:not([tabindex="-1"]), input, textarea, select, output'
/** Longer than the animations of sheets, dialogs and pages. */
const LONGEST_WAY = 320

let tapped: EventTarget | null = null

/** Remembers the last tapped element: iPhones don't focus buttons, and most messages are the result of a tap. */
export function followTaps() {
  const note = ({ target }: MouseEvent) => {
    tapped = target
  }
  document.addEventListener('click', note, true)
  return () => document.removeEventListener('click', note, true)
}

/** Containers with scroll snapping show one item at a time, so their buttons can't be scrolled away. */
function canBeScrolledAway(element: Element): boolean {
  for (let room = findScroller(element); room; room = findScroller(room))
    if (room.scrollHeight > room.clientHeight + 1 && getComputedStyle(room).scrollSnapType === 'none') return true
  return false
}

const hasWords = (element: Element) =>
  [...element.childNodes].some((node) => node.nodeType === Node.TEXT_NODE && node.textContent?.trim())

function hindranceOf(element: Element, room: Element): number {
  const control = element.closest(CONTROL)
  if (control && (control === document.activeElement || (tapped instanceof Node && control.contains(tapped))))
    return HINDRANCE.inUse
  // not for text fields: in a form people go on typing
  if (!control?.matches('input, textarea') && canBeScrolledAway(element)) return HINDRANCE.none
  // some elements handle touches themselves, such as a hand of playing cards
  const touched = control ?? (getComputedStyle(element).touchAction === 'none' ? element : undefined)
  // a message may cover a part of a control that is as large as a card
  if (touched && touched.clientHeight < room.clientHeight / 3) return HINDRANCE.control
  return hasWords(element) ? HINDRANCE.words : HINDRANCE.none
}

/** Moves a message up while it would cover something that people need. */
export function standClear(message: HTMLElement) {
  const room = message.offsetParent
  if (!room) return
  const place = () => {
    const { left, top, width } = room.getBoundingClientRect()
    const { offsetTop, offsetWidth, offsetHeight } = message
    const own = message.dataset.place === 'centre' ? offsetTop - offsetHeight / 2 : offsetTop
    const known = new Map<Element, number>()
    const hindranceAt = (y: number) => {
      const row = [-0.45, -0.22, 0, 0.22, 0.45].map((share) => {
        const pile = document.elementsFromPoint(left + width / 2 + share * offsetWidth, top + y)
        // a page that is closing lies under a shield
        const leaving = pile.find((element) => element.matches('[data-shield]'))?.parentElement
        const seen = pile.find((element) => !room.contains(element) && !leaving?.contains(element))
        if (!seen) return HINDRANCE.none
        const hindrance = known.get(seen) ?? hindranceOf(seen, room)
        known.set(seen, hindrance)
        return hindrance
      })
      return Math.max(...row)
    }
    message.style.setProperty('--lift', `${findClearTop(own, offsetHeight, hindranceAt) - own}px`)
  }
  place()
  let later = setTimeout(place, LONGEST_WAY)
  // a tap may open a panel within the page
  const placeLater = () => {
    clearTimeout(later)
    later = setTimeout(place, LONGEST_WAY)
  }
  // fields grow while the user types, and the keyboard opens and closes
  const watcher = new ResizeObserver(place)
  watcher.observe(room)
  document.addEventListener('input', place)
  document.addEventListener('click', placeLater)
  return () => {
    clearTimeout(later)
    watcher.disconnect()
    document.removeEventListener('input', place)
    document.removeEventListener('click', placeLater)
  }
}
