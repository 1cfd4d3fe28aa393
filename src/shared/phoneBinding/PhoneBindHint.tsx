import { useEffect } from 'react'
import { useHolder } from '@/core/holders'
import { phoneBindingStatus } from '@/core/phoneBinding'
import { haptic } from '@/platform/phone'
import { Icon } from '@/ui/Icon'
import { fetchPhoneBindingStatusOnce } from './bindingStatus'
import styles from './PhoneBindHint.module.css'
import { openBindPhonePage } from './prompt'

/** A link to the binding page, if the account still needs a phone number. */
export function PhoneBindHint() {
  const status = useHolder(phoneBindingStatus)
  // Only once: a sign-out also clears the status, and then there is no user to ask for.
  useEffect(() => {
    if (!phoneBindingStatus.get()) void fetchPhoneBindingStatusOnce()
  }, [])

  if (!status || status.bound || !(status.guest ?? status.required)) return null
  const open = () => {
    haptic('selection')
    void openBindPhonePage()
  }
  return (
    <button type="button" className={styles.hint} data-testid="profile-phone-bind-hint" onClick={open}>
      <Icon name="phone_iphone" size={18} />
      <span className={styles.text}>绑定手机号后才能聊天和互动</span>
      去绑定
      <Icon name="chevron_right" size={16} />
    </button>
  )
}
