import { type ReactNode, useState } from 'react'
import styles from './SlidePanel.module.css'

interface SlidePanelProps {
  isOpen: boolean
  children: ReactNode
}

/** A panel under the input. What stands above it moves once; the panel itself slides. */
export function SlidePanel({ isOpen, children }: SlidePanelProps) {
  const [isShown, setShown] = useState(isOpen)
  if (isOpen && !isShown) setShown(true)
  if (!isShown) return null
  return (
    <div className={styles.room} inert={!isOpen}>
      <div
        className={isOpen ? styles.coming : styles.leaving}
        onAnimationEnd={(event) => {
          if (!isOpen && event.target === event.currentTarget) setShown(false)
        }}
      >
        {children}
      </div>
    </div>
  )
}
