/*
 * Draws the sign-in button of one provider from a table of looks and passes the provider's key to
 * onTap.
 */
import { Icon } from '@/ui/Icon'
import type { OAuthPlatform } from './signInState'
import styles from './ThirdPartyLoginButton.module.css'

/**
 * Indexed with an OAuthPlatform, so each platform of that type needs an entry here.
 */
const LOOKS = {
  qq: { label: 'QQ 登录', color: '#5DB8FF', icon: 'chat_bubble' },
  wechat: { label: '微信登录', color: '#5AE090', icon: 'forum' },
} as const

interface ThirdPartyLoginButtonProps {
  provider: OAuthPlatform
  onTap: (provider: OAuthPlatform) => void
  disabled: boolean
}

export function ThirdPartyLoginButton({ provider, onTap, disabled }: ThirdPartyLoginButtonProps) {
  const { label, color, icon } = LOOKS[provider]
  // aria-disabled leaves the button focusable but does not stop clicks, so onClick has to check
  // disabled itself.
  return (
    <button
      type="button"
      className={styles.button}
      style={{ '--brand': color } as object}
      aria-disabled={disabled}
      data-testid={`login-${provider}`}
      onClick={() => disabled || onTap(provider)}
    >
      <Icon name={icon} size={20} />
      {label}
    </button>
  )
}
