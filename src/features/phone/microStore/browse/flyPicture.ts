import { prefersReducedMotion } from '@/ui/motion'

/** On wider pages, the picture at the head of a product's page isn't a square, as the animation expects. */
const WIDEST = 420

/** Animates the picture of a tapped card to the head of the product's page that is opening. */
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
