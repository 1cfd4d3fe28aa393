import type { ReactNode } from 'react'
import styles from './look.module.css'

/** Turns the simulated phone's colors over to night or day, wherever they show. */
export function setPhoneNight(isNight: boolean) {
  document.documentElement.toggleAttribute('data-phone-night', isNight)
}

/** For drawings that need more than other colors. */
export const isPhoneNight = (): boolean => document.documentElement.hasAttribute('data-phone-night')

interface ScopeProps {
  children: ReactNode
}

/**
 * Draws what it holds in the phone's colors. The phone's own pages have them from their route, and so have the sheets
 * opened there; this is for a piece of the phone on another page.
 */
export const PhoneThemeScope = ({ children }: ScopeProps) => (
  <div className={styles.scope} data-look="phone">
    {children}
  </div>
)

/** Keeps what it holds in the app's dark look, also on the phone's pages. */
export const DarkThemeScope = ({ children }: ScopeProps) => (
  <div className={styles.scope} data-look="dark">
    {children}
  </div>
)
