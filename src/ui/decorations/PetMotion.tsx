import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { prefersReducedMotion } from '../motion'
import styles from './PetMotion.module.css'

/** Floats and breathes gently all the time. */
export const PetIdleMotion = ({ children }: { children: ReactNode }) => <div className={styles.idle}>{children}</div>

const HOP = Array.from({ length: 13 }, (_, step) => {
  const height = Math.sin((Math.PI * step) / 12)
  return { transform: `translateY(${-7 * height}px) scale(${1 + 0.035 * height})` }
})

interface PetHopProps {
  /** identifies the pet's current state: the pet hops at each change */
  hopKey: string | number
  children: ReactNode
}

export function PetHop({ hopKey, children }: PetHopProps) {
  const element = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key is what starts the hop
  useLayoutEffect(() => {
    if (prefersReducedMotion()) return
    const hop = element.current?.animate(HOP, { duration: 260, easing: 'cubic-bezier(0.175, 0.885, 0.32, 1.275)' })
    return () => hop?.cancel()
  }, [hopKey])
  return (
    <div ref={element} className={styles.hop}>
      {children}
    </div>
  )
}
