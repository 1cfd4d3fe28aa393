import { prefersReducedMotion } from '@/ui/motion'

/** Up to this width the pictures on a product's page are a square across the screen. */
const WIDEST = 420

/** A tapped card's picture grows into the one at the head of the page that comes in over it. */
export function flyPicture(card: Element): void {
  const picture = card.firstElementChild?.querySelector('img')
  const page = card.closest('[data-location]')?.getBoundingClientRect()
  if (!picture?.naturalWidth || !page || page.width > WIDEST || prefersReducedMotion()) return
  const from = picture.getBoundingClientRect()
  const flying = picture.cloneNode() as HTMLImageElement
  flying.removeAttribute('class')
  flying.style.cssText = `position:fixed;z-index:1;top:${page.top}px;left:${page.left}px;width:${page.width}px;height:${page.width}px;object-fit:cover;transform-origin:0 0;pointer-events:none`
  document.body.append(flying)
  const start = `translate(${from.left - page.left}px, ${from.top - page.top}px) scale(${from.width / page.width})`
  const flight = flying.animate(
    [{ transform: start }, { transform: 'none', opacity: 1, offset: 0.8 }, { transform: 'none', opacity: 0 }],
    { duration: 400, easing: 'cubic-bezier(0.215, 0.61, 0.355, 1)' },
  )
  flight.onfinish = () => flying.remove()
}
