import { type CSSProperties, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import styles from './CrossFade.module.css'

interface CrossFadeProps {
  /** what is shown: when it changes, the old view fades out while the new one fades in */
  name: string
  ms: number
  children: ReactNode
}

/** Fades from one view to the next in the same place. The old view no longer changes while it fades out. */
export function CrossFade({ name, ms, children }: CrossFadeProps) {
  const [current, setCurrent] = useState(name)
  const [leaving, setLeaving] = useState<{ name: string; view: ReactNode }>()
  const drawn = useRef(children)
  if (name !== current) {
    setCurrent(name)
    setLeaving({ name: current, view: drawn.current })
  }
  useLayoutEffect(() => {
    drawn.current = children
  })
  useEffect(() => {
    if (!leaving) return
    const timer = setTimeout(() => setLeaving(undefined), ms)
    return () => clearTimeout(timer)
  }, [leaving, ms])

  return (
    <div className={styles.place} style={{ '--fade': `${ms}ms` } as CSSProperties}>
      <div key={name} className={styles.view} data-way={leaving && 'in'}>
        {children}
      </div>
      {leaving && leaving.name !== name && (
        <div key={leaving.name} className={styles.view} data-way="out" inert>
          {leaving.view}
        </div>
      )}
    </div>
  )
}
