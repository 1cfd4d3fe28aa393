const LONGEST_TAP = 400

/**
 * For actions that move the page when a field loses the focus. The tap that caused this isn't over yet, and would miss
 * its button. So this waits for the click, and runs the action just before the button's own handler.
 */
export function onceAimed(action: () => void) {
  const run = () => {
    clearTimeout(timer)
    document.removeEventListener('click', run, true)
    action()
  }
  const timer = setTimeout(run, LONGEST_TAP)
  document.addEventListener('click', run, true)
}
