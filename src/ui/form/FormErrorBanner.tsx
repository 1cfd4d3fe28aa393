import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { Icon } from '@/ui/Icon'
import { findScroller } from '@/ui/scroll/findScroller'
import styles from './FormErrorBanner.module.css'

interface ComplaintProps {
  /** nothing: there is nothing to complain of */
  message: string | undefined | false
  testId?: string
}

/** What is wrong with a form, or why it couldn't be saved. `children` is a way out, such as a button. */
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

/** What is wrong with the field above it. */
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
 * Brings the first complaint of a form into sight when it appears, and again at each tap beside the form: that is "保存"
 * as a rule, which would seem dead while what it complains of stands above or below.
 */
function useInSight(message: ComplaintProps['message']) {
  const complaint = useRef<HTMLDivElement & HTMLParagraphElement>(null)
  const shown = useRef<typeof message>(undefined)
  useLayoutEffect(() => {
    const own = complaint.current
    const form = findScroller(own)
    // after the tap that is under way, which would miss its button
    const show = () =>
      requestAnimationFrame(() => {
        if (form?.querySelector('[role=alert]') === own) own?.scrollIntoView({ block: 'nearest' })
      })
    // a page that comes back from under another runs this again
    if (shown.current !== message) show()
    shown.current = message
    const showAgain = ({ target }: MouseEvent) => {
      if (!(target instanceof Element) || form?.contains(target)) return
      // a tap in a dialog over the form is none of its own
      if (target.closest('[role=dialog]') === own?.closest('[role=dialog]')) show()
    }
    if (own) document.addEventListener('click', showAgain)
    return () => document.removeEventListener('click', showAgain)
  }, [message])
  return complaint
}
