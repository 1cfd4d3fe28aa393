import { type RefObject, useEffect, useState } from 'react'
import styles from './DiscoverTabBar.module.css'

const LABELS = ['精选', '社区', '故事']

interface DiscoverTabBarProps {
  selected: number
  onSelect: (index: number) => void
  /** marks where the tab bar is in the list while it isn't pinned */
  placeRef: RefObject<HTMLDivElement | null>
}

/** The tabs of the square. They stay at the top while the list scrolls under them. */
export function DiscoverTabBar({ selected, onSelect, placeRef }: DiscoverTabBarProps) {
  const isPinned = useIsScrolledAway(placeRef)
  return (
    <>
      <div ref={placeRef} />
      <div role="tablist" aria-label="广场" className={styles.bar} data-pinned={isPinned || undefined}>
        {LABELS.map((label, index) => (
          <button
            key={label}
            type="button"
            role="tab"
            aria-selected={index === selected}
            className={styles.tab}
            onClick={() => onSelect(index)}
          >
            <span className={styles.label}>{label}</span>
          </button>
        ))}
      </div>
    </>
  )
}

function useIsScrolledAway(place: RefObject<HTMLElement | null>): boolean {
  const [isAway, setAway] = useState(false)
  useEffect(() => {
    const element = place.current
    if (!element) return
    const observer = new IntersectionObserver(([entry]) => {
      // while another page covers this one, the element has no size
      if (entry?.rootBounds && entry.boundingClientRect.width > 0) setAway(!entry.isIntersecting)
    })
    observer.observe(element)
    return () => observer.disconnect()
  }, [place])
  return isAway
}
