import { type CSSProperties, type ReactNode, useState } from 'react'
import styles from './TileFlip.module.css'

interface TileFlipProps {
  /** identifies the label: when it changes, the old label turns away and the new one turns in */
  face: string
  children: ReactNode
  /** milliseconds */
  duration?: number
}

interface Shown {
  face: string
  label: ReactNode
}

/** A label that changes like a card flipped about its upright axis. */
export function TileFlip({ face, children, duration = 300 }: TileFlipProps) {
  const [now, setNow] = useState<Shown>({ face, label: children })
  const [old, setOld] = useState<Shown>()
  if (now.face !== face) {
    setOld(now)
    setNow({ face, label: children })
  } else if (now.label !== children) setNow({ face, label: children })
  return (
    <span className={styles.tile} style={{ '--turn': `${duration}ms` } as CSSProperties}>
      {old && (
        <span key={old.face} className={styles.out} aria-hidden="true" onAnimationEnd={() => setOld(undefined)}>
          {old.label}
        </span>
      )}
      <span key={face} className={old ? styles.in : undefined}>
        {children}
      </span>
    </span>
  )
}
