/**
 * The build asks for the files of a page with "modulepreload". What fails under one, Safari doesn't ask for again, not even
 * after a reload: the page would stay closed as long as the app is open. Asked for in another way, the failure is forgotten.
 */
export function forgetFailedScripts() {
  const forget = ({ target }: Event) => {
    if (target instanceof HTMLLinkElement && target.rel === 'modulepreload')
      fetch(target.href, { cache: 'reload' }).catch(console.debug)
  }
  // what happens to an element that loads is told to nobody above it
  addEventListener('error', forget, { capture: true })
}
