/*
 * Puts the home screen and the lock screen into one phone and chooses between them by the time
 * left until openUntil. Both stay mounted, and the hidden one is inert, so it takes neither taps
 * nor focus. The parent owns the catalog and handles all actions.
 */
import { useEffect, useRef } from 'react'
import { haptic } from '@/platform/phone'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import type { CheckupCatalog, CheckupItem, LockedApp } from '../records'
import { useTimeLeft } from '../useTimeLeft'
import { HomeScreen } from './HomeScreen'
import { LockScreen } from './LockScreen'
import styles from './PhoneFace.module.css'

export interface PhoneFaceProps {
  catalog: CheckupCatalog
  agentName: string
  /**
   * If it is empty, the wallpaper is left out and the screen is marked as plain.
   */
  avatarUrl: string
  /** The app that is being checked or opened. */
  busyType: string | undefined
  asking: boolean
  /**
   * Used by the lock screen. The other three callbacks are for the home screen.
   */
  onAsk: () => void
  onOpen: (item: CheckupItem) => void
  onRecheck: (item: CheckupItem) => void
  onLocked: (app: LockedApp) => void
}

/** The agent's phone. It is locked until the agent hands it over for a few minutes. */
export function PhoneFace({ catalog, agentName, avatarUrl, busyType, asking, ...actions }: PhoneFaceProps) {
  const { unlock } = catalog
  // Derived from the deadline and not stored, so there is no second flag that could disagree with
  // it. A locked phone has an openUntil of 0.
  const isOpen = useTimeLeft(unlock.openUntil, (seconds) => seconds > 0)
  // Starts with the first value, so a phone that is already open when it appears doesn't vibrate.
  const wasOpen = useRef(isOpen)
  useEffect(() => {
    if (isOpen && !wasOpen.current) haptic('medium')
    // Has to come after the comparison. It also records the locking, so that the next unlock
    // vibrates again.
    wasOpen.current = isOpen
  }, [isOpen])
  return (
    <div className={styles.room}>
      <div className={styles.phone}>
        <div className={styles.screen} data-open={isOpen || undefined} data-plain={avatarUrl ? undefined : ''}>
          {avatarUrl && (
            <>
              <CachedImageView className={styles.wallpaper} src={avatarUrl} variant="thumb" eager />
              <CachedImageView className={styles.softer} src={avatarUrl} variant="thumb" eager />
            </>
          )}
          <div className={styles.veil} />
          <div className={styles.home} inert={!isOpen}>
            <HomeScreen catalog={catalog} busyType={busyType} {...actions} />
          </div>
          <div className={styles.lock} inert={isOpen}>
            <LockScreen
              unlock={unlock}
              agentName={agentName}
              avatarUrl={avatarUrl}
              asking={asking}
              onAsk={actions.onAsk}
            />
          </div>
          <div className={styles.status} aria-hidden="true">
            <span className={styles.clock}>09:41</span>
            <Icon name="signal_cellular_alt" />
            <Icon name="wifi" />
            <Icon name="battery_full" />
          </div>
        </div>
      </div>
    </div>
  )
}
