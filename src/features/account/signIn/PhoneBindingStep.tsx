/*
 * Shows the step in which a user who has already proved who they are adds a phone number to finish
 * signing in. Its state and input belong to the `signIn` object, so this component just displays
 * them and passes edits and taps back. If the number conflicts with existing accounts, a second
 * way appears: signing in with that number instead. That offer depends on the number in the field,
 * not on the error alone.
 */
import { useEffect, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { useBackGuard } from '@/core/router'
import { isBindLimitMessage, maxAccountsPerPhone } from '@/shared/phoneBinding'
import { normalizePhone } from '@/shared/phoneCodes'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { Icon } from '@/ui/Icon'
import { RoundBackButton } from '@/ui/RoundBackButton'
import { BindingTitle, FormCard, PhoneBindReasonCard, PrimaryActionButton } from './formPieces'
import styles from './PhoneBindingStep.module.css'
import { PhoneCodeFields } from './PhoneCodeFields'
import type { SignIn } from './signIn'

/**
 * Keyed by the way the user has proved their identity; without a known proof, "phone" is used.
 */
const PASSED = {
  qq: { name: 'QQ', color: '#5DB8FF' },
  wechat: { name: '微信', color: '#5AE090' },
  password: { name: '账号密码', color: 'var(--gold)' },
  phone: { name: '短信验证码', color: 'var(--gold)' },
}

/** The last step of signing in to an account that has no phone number yet. */
export function PhoneBindingStep({ signIn }: { signIn: SignIn }) {
  const { status, errorText, bindProof, conflictPhone } = useHolder(signIn.state)
  const { bindPhone, bindCode } = useHolder(signIn.fields)
  // The entered number is normalized before comparing, so its formatting doesn't matter. Typing
  // another number hides the offer, and returning to the refused one shows it again.
  const isConflict = conflictPhone !== undefined && conflictPhone === normalizePhone(bindPhone)
  const busy = status === 'loading'
  const { name, color } = PASSED[bindProof ?? 'phone']
  // Back leaves this step but not the page: `leaveBinding` changes the sign-in state, and `false`
  // keeps the router from closing the page.
  useBackGuard(() => {
    signIn.leaveBinding()
    return false
  })
  // On small phones and above the keyboard, the other way to sign in would be outside the visible area.
  const otherWay = useRef<HTMLDivElement>(null)
  // Runs when the conflict appears or goes away, not at each key press. If it goes away within the
  // 240 ms, the cleanup cancels the scrolling.
  useEffect(() => {
    if (!isConflict) return
    // the error above it needs this long to expand
    const timer = setTimeout(() => otherWay.current?.scrollIntoView({ block: 'nearest', behavior: 'smooth' }), 240)
    return () => clearTimeout(timer)
  }, [isConflict])
  return (
    <div className={styles.step} data-testid="phone-binding-step">
      <RoundBackButton onTap={busy ? undefined : signIn.leaveBinding} />
      <p className={styles.passed} style={{ '--passed': color } as object}>
        <Icon name="check_circle" size={14} />
        {name} 验证已通过
      </p>
      <BindingTitle subtitle="最后一步：绑定手机号后即可进入澜汀" />
      <PhoneBindReasonCard maxAccounts={3} />
      <FormCard>
        <PhoneCodeFields
          phone={bindPhone}
          code={bindCode}
          onPhone={(text) => signIn.edit({ bindPhone: text })}
          onCode={(text) => signIn.edit({ bindCode: text })}
          onSend={signIn.sendSignInCode}
          onDone={signIn.bindPhoneAndSignIn}
        />
      </FormCard>
      <FormErrorBanner message={errorText} />
      {isConflict && (
        <div ref={otherWay} className={styles.conflict}>
          {errorText && isBindLimitMessage(errorText) && (
            <p>
              一个手机号最多可以绑定 {maxAccountsPerPhone()}{' '}
              个账号。可以换一个手机号绑定，或者直接用这个号码登录它下面已有的账号。
            </p>
          )}
          <button
            type="button"
            disabled={busy}
            data-testid="bind-conflict-use-phone-login"
            onClick={signIn.signInWithConflictPhone}
          >
            改用这个手机号登录 →
          </button>
        </div>
      )}
      <div className={styles.action}>
        <PrimaryActionButton
          label="完成绑定并登录"
          busy={busy}
          testId="bind-phone-submit"
          onTap={signIn.bindPhoneAndSignIn}
        />
      </div>
    </div>
  )
}
