const LONGEST_TAP = 400

/**
 * For what happens when a field is left and moves the page: the tap that leaves it is still under way, and would miss its
 * button. This waits until the tap has found it, and runs before the button hears of it.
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
