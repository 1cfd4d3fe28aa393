import { type ReactNode, useState } from 'react'
import styles from './SlidePanel.module.css'

/**
 * The space for a panel below the input. It has its full height at once, so that the rest of the page only moves once,
 * and the panel slides into it.
 */
export function SlidePanel({ children }: { children: ReactNode }) {
  // The last content stays while the panel slides out.
  const [shown, setShown] = useState(children)
  if (children && children !== shown) setShown(children)
  if (!shown) return null
  return (
    <div className={styles.room} inert={!children} data-panel>
      <div
        className={children ? styles.coming : styles.leaving}
        onAnimationEnd={(event) => {
          if (!children && event.target === event.currentTarget) setShown(undefined)
        }}
      >
        {shown}
      </div>
    </div>
  )
}
