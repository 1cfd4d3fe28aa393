/** The two taps of a double tap are within this time, even slow ones. Nobody aims at a new target that fast. */
const DOUBLE_TAP_MS = 450
/** The same for what has just appeared and pays or deletes something: nobody has read it sooner. */
const CAREFUL_TAP_MS = 700
/** They are also this close. Controls side by side are at least 36 pixels apart, and people do tap two of them that fast. */
const DOUBLE_TAP_PIXELS = 30
/** People tap "back" several times on purpose, about this fast. */
const REPEATED_TAP_MS = 280
/** On a busy phone it can take this long until the first tap has opened or closed a page. */
const LONGEST_CHANGE_MS = 1_000
/** A tap that takes longer is a long press. */
const LONGEST_PRESS_MS = 1_000
/** A phone that answers a touch later than this was busy: the finger came down before the latest change was visible. */
const LONGEST_DELAY_MS = 100

const CONTROLS = 'button, a, input, textarea, select, [contenteditable], [tabindex="0"]'

/** What a finger touched, and where. `control` is null for everything that isn't made for taps, such as a text. */
interface Tap {
  readonly at: number
  readonly x: number
  readonly y: number
  readonly control: Element | null
  readonly state: string
}

const NONE: Tap = { at: Number.NEGATIVE_INFINITY, x: 0, y: 0, control: null, state: '' }

const findControl = (target: EventTarget | null) =>
  target instanceof Element ? (target.closest('label')?.control ?? target.closest(CONTROLS)) : null

/** The same button does something else after "关注" has become "已关注" or a heart was filled: it would undo the first tap. */
const stateOf = (control: Element | null) =>
  control ? [control.ariaLabel, control.ariaPressed, control.ariaChecked, control.ariaExpanded].join(' ') : ''

function readTap({ target, timeStamp: at, clientX: x, clientY: y }: MouseEvent): Tap {
  const control = findControl(target)
  return { at, x, y, control, state: stateOf(control) }
}

/** Whether something else is now where the finger was. */
const hasChanged = ({ x, y, control }: Tap) => findControl(document.elementFromPoint(x, y)) !== control

/** Whether the second tap would do something else than the first one. */
const isOther = (second: Tap, first: Tap) =>
  second.control === first.control ? second.state !== first.state : hasChanged(first)

/** How soon a tap on `control` counts as the second one of a double tap. `ignoreEarlyPayment` marks what needs care. */
function longestWait(control: Element | null, first: Tap): number {
  const careful = control?.closest('[data-careful]')
  return careful && !careful.contains(first.control) ? CAREFUL_TAP_MS : DOUBLE_TAP_MS
}

/** "返回桌面" and the like also lead back. In a dialog, the button belongs to a question that must be read first. */
const leadsBack = (control: Element | null) =>
  !!control && !control.closest('[role=dialog]') && !!(control.ariaLabel || control.textContent)?.startsWith('返回')

let press = NONE
let wasBusy = false

/** When the finger last came down. */
export const lastPressAt = () => press.at

/**
 * Ignores taps that hit something else than the user meant, in the whole window. This happens in two cases:
 * - The first tap of a double tap has opened, closed, removed or moved something, and the second one would press what is
 *   in its place now. Targets that stay where they are can be tapped as fast as the user likes.
 * - A busy phone delivers a click late, when something else is where the finger came down.
 *
 * `isChanging` is true while a page or an overlay opens or closes. Returns a function that ends this.
 */
export function guardTaps(isChanging: () => boolean): () => void {
  let first = NONE
  const isSecond = ({ at, x, y, control }: Tap) => {
    // users tap again if the first tap has hit nothing
    if (!first.control) return false
    const wait = at - first.at
    // a clock that a test has stopped or set back says nothing
    if (wait <= 0 || wait >= LONGEST_CHANGE_MS) return false
    if (Math.hypot(x - first.x, y - first.y) >= DOUBLE_TAP_PIXELS) return false
    if (leadsBack(first.control) && leadsBack(control)) return wait < REPEATED_TAP_MS
    return wait < longestWait(control, first) || isChanging() || wasBusy
  }
  const guard = (event: MouseEvent) => {
    // a click without a pointer comes from the keyboard
    if (event.detail === 0) return
    const tap = readTap(event)
    // screen readers click without a press, so an old one says nothing
    const isLate = tap.at - press.at < LONGEST_PRESS_MS && tap.control !== press.control && hasChanged(press)
    const isUnmeant = isLate || (isSecond(tap) && isOther(tap, first))
    if (isUnmeant) {
      // also prevents a text field from getting the focus
      event.preventDefault()
      event.stopPropagation()
    } else if (event.type === 'click') first = tap
  }

  const stop = new AbortController()
  const options = { capture: true, signal: stop.signal }
  const notePress = (event: PointerEvent) => {
    press = readTap(event)
    wasBusy = performance.now() - press.at > LONGEST_DELAY_MS
  }
  window.addEventListener('pointerdown', notePress, options)
  window.addEventListener('mousedown', guard, options)
  window.addEventListener('click', guard, options)
  /** Taps with typing in between are no double tap, and a list that scrolls may bring the next target to the finger. */
  const forgetFirst = (event: Event) => {
    const isScrolled = event.type === 'scroll' && event.target instanceof Node && event.target.contains(first.control)
    if (isScrolled || event instanceof InputEvent) first = NONE
  }
  window.addEventListener('input', forgetFirst, options)
  window.addEventListener('scroll', forgetFirst, options)
  return () => stop.abort()
}
