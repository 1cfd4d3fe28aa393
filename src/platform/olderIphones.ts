/*
 * iPhones that end with iOS 16 don't know these. Without them no picture would be shown or painted, and no sheet could be closed.
 */

URL.canParse ??= (address, base) => {
  try {
    return Boolean(new URL(address, base))
  } catch {
    return false
  }
}

AbortSignal.any ??= (signals) => {
  const first = new AbortController()
  for (const signal of signals) {
    if (signal.aborted) first.abort(signal.reason)
    else signal.addEventListener('abort', () => first.abort(signal.reason), { signal: first.signal })
  }
  return first.signal
}

// setting a canvas's size clears it, even if the size is the same; workers have no canvas
if (globalThis.CanvasRenderingContext2D)
  CanvasRenderingContext2D.prototype.reset ??= function () {
    this.canvas.width += 0
  }
