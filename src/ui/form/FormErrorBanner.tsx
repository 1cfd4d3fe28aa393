import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { Icon } from '@/ui/Icon'
import { findScroller } from '@/ui/scroll/findScroller'
import styles from './FormErrorBanner.module.css'

interface ComplaintProps {
  /** undefined: there is no error */
  message: string | undefined | false
  testId?: string
}

/** Says what is wrong with a form or why it couldn't be saved. `children` is a way to solve it, such as a button. */
export function FormErrorBanner({ message, testId, children }: ComplaintProps & { children?: ReactNode }) {
  const complaint = useInSight(message)
  if (!message) return null
  return (
    <div ref={complaint} className={styles.banner} role="alert" data-testid={testId}>
      <Icon name="error_outline" size={18} />
      <span>{message}</span>
      {children}
    </div>
  )
}

/** Says what is wrong with the field above it. */
export function FieldFault({ message, testId }: ComplaintProps) {
  const complaint = useInSight(message)
  if (!message) return null
  return (
    <p ref={complaint} className={styles.fault} role="alert" data-testid={testId}>
      {message}
    </p>
  )
}

/**
 * Scrolls the first error of a form into view when it appears, and again whenever the user taps outside the form. That
 * is usually "保存", which would seem to do nothing while the error isn't visible.
 */
function useInSight(message: ComplaintProps['message']) {
  const complaint = useRef<HTMLDivElement & HTMLParagraphElement>(null)
  const shown = useRef<typeof message>(undefined)
  useLayoutEffect(() => {
    const own = complaint.current
    const form = findScroller(own)
    // after the current tap, which would otherwise miss its button
    const show = () =>
      requestAnimationFrame(() => {
        if (form?.querySelector('[role=alert]') === own) own?.scrollIntoView({ block: 'nearest' })
      })
    // effects run again when a covered page is shown again
    if (shown.current !== message) show()
    shown.current = message
    const showAgain = ({ target }: MouseEvent) => {
      if (!(target instanceof Element) || form?.contains(target)) return
      // ignores taps in dialogs above the form
      if (target.closest('[role=dialog]') === own?.closest('[role=dialog]')) show()
    }
    if (own) document.addEventListener('click', showAgain)
    return () => document.removeEventListener('click', showAgain)
  }, [message])
  return complaint
}
