import type { ReactNode } from 'react'
import styles from './look.module.css'

/** Switches the colors of the simulated phone to night or day, on all pages. */
export function setPhoneNight(isNight: boolean) {
  document.documentElement.toggleAttribute('data-phone-night', isNight)
}

/** For drawings that differ in more than colors. */
export const isPhoneNight = (): boolean => document.documentElement.hasAttribute('data-phone-night')

/**
 * Shows its children in the phone's colors. The phone's own pages and their sheets get these from their route: this is
 * for a part of the phone on another page.
 */
export const PhoneThemeScope = ({ children }: { children: ReactNode }) => (
  <div className={styles.scope} data-look="phone">
    {children}
  </div>
)
