/** For tests in Chromium: the finger comes down at a point of the page, which may only notice it after `delay` ms. */
export function press(x: number, y: number, delay = 0): void {
  const event = new PointerEvent('pointerdown', at(x, y))
  while (performance.now() < event.timeStamp + delay);
  send(event)
}

/** The finger leaves. On a busy phone the click comes late, to whatever is there by then. */
export function release(x: number, y: number): void {
  send(new MouseEvent('mousedown', at(x, y)))
  send(new MouseEvent('click', at(x, y)))
}

/** Taps what is at a point of the page, or in the middle of an element. */
export function tap(place: Element | readonly [x: number, y: number]): void {
  const [x, y] = place instanceof Element ? middleOf(place) : place
  press(x, y)
  release(x, y)
}

export function middleOf(element: Element): [x: number, y: number] {
  const { left, top, width, height } = element.getBoundingClientRect()
  return [left + width / 2, top + height / 2]
}

const at = (clientX: number, clientY: number) => ({ bubbles: true, cancelable: true, detail: 1, clientX, clientY })

const send = (event: MouseEvent) => void document.elementFromPoint(event.clientX, event.clientY)?.dispatchEvent(event)
