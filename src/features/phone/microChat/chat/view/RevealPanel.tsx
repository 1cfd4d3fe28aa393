import { type ReactNode, useState } from 'react'
import styles from './RevealPanel.module.css'

/** A panel below the input. It is rendered when it first opens, and keeps its state while it is closed. */
export function RevealPanel({ visible, children }: { visible: boolean; children: ReactNode }) {
  const [wasOpened, setOpened] = useState(visible)
  if (visible && !wasOpened) setOpened(true)
  return (
    wasOpened && (
      <div className={styles.room} data-open={visible ? '' : undefined} inert={!visible}>
        <div className={styles.panel}>{children}</div>
      </div>
    )
  )
}
