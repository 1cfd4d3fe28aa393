import type { ReactNode } from 'react'
import { accentStyle } from '@/ui/accent'
import styles from './GamePage.module.css'

interface GamePageProps {
  accent: string
  /** the CSS background */
  ground: string
  testId: string
  children: ReactNode
}

/** The page of a running game. It is dark in the phone's day mode, too, and a container for size queries. */
export const GamePage = ({ accent, ground, testId, children }: GamePageProps) => (
  <div className={styles.page} style={{ ...accentStyle(accent), background: ground }} data-testid={testId}>
    {children}
  </div>
)
