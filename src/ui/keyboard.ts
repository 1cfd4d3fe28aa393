/** On most phones, less than this is left above the keyboard. */
const LOW = 450

/**
 * Keeps the app above the phone's keyboard: some browsers shrink the page for it, others cover the page. While the
 * keyboard is open there is no safe area to keep free at the bottom. Styles for the small remaining space use
 * `[data-low]`, because media queries don't notice that the page is covered.
 */
export function followKeyboard(view = window.visualViewport) {
  if (!view) return
  const { documentElement, body } = document
  let width = 0
  let fullHeight = 0
  let wasOpen = false
  const follow = () => {
    // a zoomed page is also higher than the visible area, without any keyboard
    if (view.scale > 1.01) return
    if (window.innerWidth !== width) {
      width = window.innerWidth
      fullHeight = 0
    }
    fullHeight = Math.max(fullHeight, window.innerHeight)
    // an address bar that appears or disappears is smaller than that
    const isOpen = fullHeight - view.height > 150
    if (isOpen) documentElement.style.setProperty('--safe-bottom', '0px')
    else documentElement.style.removeProperty('--safe-bottom')
    documentElement.toggleAttribute('data-low', view.height < LOW)

    const isCovered = window.innerHeight - view.height > 1
    body.style.height = isCovered ? `${view.height}px` : ''
    if (isCovered) window.scrollTo(0, 0)
    // not every phone scrolls the field into view by itself
    if (isCovered || (isOpen && !wasOpen)) {
      const field = document.activeElement
      if (field?.matches('input, textarea')) field.scrollIntoView({ block: 'nearest' })
    }
    wasOpen = isOpen
  }
  view.addEventListener('resize', follow)
  // iPhones let the user push the whole app up while the keyboard is open, and never move it back
  view.addEventListener('scroll', () => {
    if (body.style.height && view.scale <= 1.01 && view.offsetTop > 0) window.scrollTo(0, 0)
  })
  follow()
}

/**
 * iPhones zoom in on fields with a font smaller than 16px, and stay zoomed. This maximum scale prevents that and still
 * allows zooming with two fingers. On other phones it would prevent that, too, so they don't get it.
 */
export function keepFieldsFromZooming() {
  if (!CSS.supports('-webkit-touch-callout', 'none')) return
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
  if (viewport) viewport.content += ', maximum-scale=1'
}
