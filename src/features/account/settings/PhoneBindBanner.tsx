import { useHolder } from '@/core/holders'
import { phoneBindingStatus } from '@/core/phoneBinding'
import { usePage } from '@/core/router'
import { haptic } from '@/platform/phone'
import { fetchPhoneBindingStatusOnce, openBindPhonePage } from '@/shared/phoneBinding'
import { Icon } from '@/ui/Icon'
import styles from './PhoneBindBanner.module.css'
import { needsPhoneBanner } from './restriction'

/** Shown at the top of the settings if the account can only look around until a phone number is bound. */
export function PhoneBindBanner() {
  const page = usePage()
  const isShown = useHolder(phoneBindingStatus, needsPhoneBanner)
  async function bind() {
    haptic()
    if ((await openBindPhonePage()) && page.alive) await fetchPhoneBindingStatusOnce()
  }
  return (
    <div className={styles.room} data-open={isShown ? '' : undefined}>
      {isShown && (
        <button
          type="button"
          className={styles.banner}
          data-testid="settings-phone-bind-banner"
          onClick={() => void bind()}
        >
          <span className={styles.emblem}>
            <Icon name="phone_iphone" size={20} />
          </span>
          <span className={styles.words}>
            <strong>还没有绑定手机号</strong>
            <span>现在只能随便逛逛，绑定后才能聊天、发帖、评论和创作</span>
          </span>
          <span className={styles.go}>去绑定</span>
        </button>
      )}
    </div>
  )
}
