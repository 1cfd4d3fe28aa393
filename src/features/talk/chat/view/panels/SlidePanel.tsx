import { type ReactNode, useState } from 'react'
import styles from './SlidePanel.module.css'

/** The room for a panel under the input. What stands above it moves once; the panel itself slides. */
export function SlidePanel({ children }: { children: ReactNode }) {
  // It keeps its last content while it goes.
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
