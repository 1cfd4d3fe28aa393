import type { ReactNode } from 'react'
import { accentStyle } from '@/ui/accent'
import styles from './GamePage.module.css'

interface GamePageProps {
  accent: string
  /** behind everything, as in CSS */
  ground: string
  testId: string
  children: ReactNode
}

/** The room of a game that is being played: dark at any hour, and what lies in it can measure itself by it. */
export const GamePage = ({ accent, ground, testId, children }: GamePageProps) => (
  <div className={styles.page} style={{ ...accentStyle(accent), background: ground }} data-testid={testId}>
    {children}
  </div>
)
