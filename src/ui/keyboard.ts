/**
 * Keeps the app above the phone's keyboard: some browsers make the page smaller for it, others lay it over the page.
 * While it is open it hides the screen's lower edge, so there is no safe area to keep free there.
 */
export function followKeyboard(view = window.visualViewport) {
  if (!view) return
  const { documentElement, body } = document
  let width = 0
  let fullHeight = 0
  let wasOpen = false
  const follow = () => {
    // a page that was zoomed in is seen in part only, keyboard or not
    if (view.scale > 1.01) return
    if (window.innerWidth !== width) {
      width = window.innerWidth
      fullHeight = 0
    }
    fullHeight = Math.max(fullHeight, window.innerHeight)
    // an address bar that comes and goes takes less
    const isOpen = fullHeight - view.height > 150
    if (isOpen) documentElement.style.setProperty('--safe-bottom', '0px')
    else documentElement.style.removeProperty('--safe-bottom')

    const isCovered = window.innerHeight - view.height > 1
    body.style.height = isCovered ? `${view.height}px` : ''
    if (isCovered) window.scrollTo(0, 0)
    // not every phone brings the field into view by itself
    if (isCovered || (isOpen && !wasOpen)) {
      const field = document.activeElement
      if (field?.matches('input, textarea')) field.scrollIntoView({ block: 'nearest' })
    }
    wasOpen = isOpen
  }
  view.addEventListener('resize', follow)
  // an iPhone lets a finger push the app up while the keyboard is open, and nothing brings it back
  view.addEventListener('scroll', () => {
    if (body.style.height && view.scale <= 1.01 && view.offsetTop > 0) window.scrollTo(0, 0)
  })
  follow()
}

/**
 * An iPhone zooms in on a field with letters smaller than 16px, and stays there. This bound keeps it from that, while
 * fingers zoom as before. Other phones would hold fingers to it, too, so they don't get it.
 */
export function keepFieldsFromZooming() {
  if (!CSS.supports('-webkit-touch-callout', 'none')) return
  const viewport = document.querySelector<HTMLMetaElement>('meta[name=viewport]')
  if (viewport) viewport.content += ', maximum-scale=1'
}
