import useEmblaCarousel from 'embla-carousel-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { isAppResumed } from '@/core/appLife'
import { useInView, useReducedMotion } from '../motion'
import { useSteps } from '../useSteps'
import styles from './BannerCarousel.module.css'

interface BannerCarouselProps<T> {
  /** undefined while they load */
  banners: readonly T[] | undefined
  keyOf: (banner: T) => string
  children: (banner: T) => ReactNode
}

const EVERY = 4000

/**
 * The other banners and their pager come when the page around the first one is drawn, which takes a few frames: the pager
 * measures, and that lays out all that is new on the page.
 */
const DRAWING_STEPS = 8

/** A row of banners that advances by itself, unless the user is holding it. */
export function BannerCarousel<T>({ banners, keyOf, children }: BannerCarouselProps<T>) {
  const count = banners?.length ?? 0
  if (!banners) return <div className={styles.loading} />
  return (
    count > 0 && (
      <Strip
        count={count}
        pages={banners.map((banner) => (
          <div key={keyOf(banner)} className={styles.page}>
            {children(banner)}
          </div>
        ))}
      />
    )
  )
}

function Strip({ count, pages }: { count: number; pages: readonly ReactNode[] }) {
  const [index, setIndex] = useState(0)
  const [strip, pager] = useEmblaCarousel({ duration: 30, containScroll: false })
  const carousel = useRef<HTMLDivElement>(null)
  const isInView = useInView(carousel)
  const isStill = useReducedMotion()
  const shown = useRef(0)
  const isWhole = useSteps(DRAWING_STEPS) === DRAWING_STEPS

  useEffect(() => {
    if (!pager) return
    const follow = () => {
      shown.current = pager.selectedScrollSnap()
      setIndex(shown.current)
    }
    // starts again when the list has become shorter than the current position
    const settle = () => {
      if (shown.current >= pager.slideNodes().length) pager.scrollTo(0, true)
      follow()
    }
    // a tab that was hidden gets a new pager, which starts at the first banner
    if (shown.current > 0) pager.scrollTo(shown.current, true)
    settle()
    pager.on('select', follow).on('reInit', settle)
    return () => {
      pager.off('select', follow).off('reInit', settle)
    }
  }, [pager])

  useEffect(() => {
    // not while out of sight: each step needs a second of animation, which slows down scrolling
    if (!pager || count < 2 || !isInView || isStill) return
    let isHeld = false
    const hold = () => {
      isHeld = true
    }
    const letGo = () => {
      isHeld = false
    }
    pager.on('pointerDown', hold).on('pointerUp', letGo)
    const timer = setInterval(() => {
      if (!isHeld && isAppResumed()) pager.scrollTo((pager.selectedScrollSnap() + 1) % count)
    }, EVERY)
    return () => {
      clearInterval(timer)
      pager.off('pointerDown', hold).off('pointerUp', letGo)
    }
  }, [pager, count, isInView, isStill])

  return (
    <div ref={carousel} className={styles.carousel}>
      <div ref={isWhole ? strip : undefined} className={styles.strip}>
        <div className={styles.pages}>{isWhole ? pages : pages.slice(0, 1)}</div>
      </div>
      <div className={styles.dots} aria-hidden>
        {Array.from({ length: count }, (_, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a dot is identified by its position
          <span key={i} className={styles.dot} data-active={i === index} />
        ))}
      </div>
    </div>
  )
}
