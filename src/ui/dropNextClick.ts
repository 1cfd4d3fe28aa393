/** Ignores the click at the end of a movement. Not all browsers send one, so the next real click must count again. */
export function dropNextClick() {
  const stop = new AbortController()
  window.addEventListener('click', (event) => event.stopPropagation(), { capture: true, signal: stop.signal })
  setTimeout(() => stop.abort(), 60)
}
