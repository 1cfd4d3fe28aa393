/**
 * The build loads the files of a page with "modulepreload". If one fails, Safari doesn't request it again, not even
 * after a reload, and the page can't be opened until the app is closed. Requesting the file in another way clears the
 * failure.
 */
export function forgetFailedScripts() {
  const forget = ({ target }: Event) => {
    if (target instanceof HTMLLinkElement && target.rel === 'modulepreload')
      fetch(target.href, { cache: 'reload' }).catch(console.debug)
  }
  // load errors don't bubble, so this needs the capture phase
  addEventListener('error', forget, { capture: true })
}
