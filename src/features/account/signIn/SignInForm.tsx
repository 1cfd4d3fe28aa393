/*
 * Draws the first form of the sign-in page, either with account and password or with a phone
 * number and an SMS code. What the user types goes to signIn.edit, and the values shown come back
 * from the holders in signIn, so the components keep no copy of them. passwordMode picks the
 * fields, the label of the mode switch and the action of the main button together, which keeps the
 * button in step with the visible fields. The buttons and notices for QQ and WeChat follow
 * loginOptions and change when a new answer of the service arrives there.
 */
import { useRef } from 'react'
import type { LoginOptions } from '@/core/accounts'
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { isMainlandPhone } from '@/shared/phoneCodes'
import { assetUrl } from '@/ui/assetUrl'
import { Tappable } from '@/ui/buttons'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import type { TextField } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { AuthInputField, FieldDivider } from './AuthInputField'
import { FormCard, PrimaryActionButton } from './formPieces'
import { isFirstVisit, loginOptions } from './loginOptions'
import { PhoneCodeFields } from './PhoneCodeFields'
import { SignInConsentBlock } from './SignInConsentBlock'
import styles from './SignInForm.module.css'
import type { SignIn } from './signIn'
import { ThirdPartyLoginButton } from './ThirdPartyLoginButton'

const BrandHeader = () => (
  <header className={styles.brand}>
    <span className={styles.mark}>
      <img src={assetUrl('assets/images/brand/tidewell-mark.png')} alt="" />
    </span>
    <span>
      <strong>澜汀</strong>
      AI 智能体社区
    </span>
  </header>
)

/**
 * The enter key leads through the form: on the account it moves the focus to the password, and on
 * the password it runs the same action as the main button.
 */
function PasswordFields({ signIn }: { signIn: SignIn }) {
  const { account, password } = useHolder(signIn.fields)
  // The flag is part of the shared state, so unmounting these fields on a switch of the mode does
  // not by itself lose it.
  const isVisible = useHolder(signIn.state, (state) => state.showPassword)
  const passwordField = useRef<TextField>(null)
  return (
    <>
      <AuthInputField
        value={account}
        onChange={(text) => signIn.edit({ account: text })}
        hint="账号"
        icon="person"
        autoComplete="username"
        enterKeyHint="next"
        onSubmit={() => passwordField.current?.focus()}
        testId="login-account-input"
      />
      <FieldDivider />
      <AuthInputField
        ref={passwordField}
        value={password}
        onChange={(text) => signIn.edit({ password: text })}
        hint="密码"
        icon="lock"
        type={isVisible ? 'text' : 'password'}
        autoComplete="current-password"
        enterKeyHint="go"
        onSubmit={signIn.signInWithPassword}
        testId="login-password-input"
        suffix={
          <Tappable
            className={styles.eye}
            label={isVisible ? '隐藏密码' : '显示密码'}
            onTap={signIn.togglePasswordVisibility}
          >
            <Icon name={isVisible ? 'visibility' : 'visibility_off'} size={20} />
          </Tappable>
        }
      />
    </>
  )
}

/**
 * Connects the fields for phone and code to the same holder that the password fields use.
 * Finishing the code runs signInWithSmsCode, as the main button does in this mode.
 */
function CodeFields({ signIn }: { signIn: SignIn }) {
  const { phone, code } = useHolder(signIn.fields)
  return (
    <PhoneCodeFields
      phone={phone}
      code={code}
      onPhone={(text) => signIn.edit({ phone: text })}
      onCode={(text) => signIn.edit({ code: text })}
      onSend={signIn.sendSignInCode}
      onDone={signIn.signInWithSmsCode}
    />
  )
}

/** Puts the icon into the first line of the centered text. */
const IN_LINE = { display: 'inline' }

/** Signing in with accounts of other companies, and what users should know about it. */
function OtherWays({ signIn, offered, busy }: { signIn: SignIn; offered: LoginOptions; busy: boolean }) {
  const { qq, wechat } = offered
  // Without this, the divider and the notice about automatic registration would stand there with
  // no button between them.
  if (!qq && !wechat) return null
  // The trailing space in 'QQ ' separates Latin letters from the Chinese word that follows. The
  // other two values end in a Chinese character and need none. The aria-label removes all spaces
  // again, so 'QQ 或微信' is read as 'QQ或微信'.
  const names = qq && wechat ? 'QQ 或微信' : wechat ? '微信' : 'QQ '
  // The notice about the WeChat limit suggests QQ only if it is offered too. When qq is false,
  // React renders nothing in that place and the sentence still reads correctly.
  return (
    <>
      <p className={styles.divider}>或使用以下方式</p>
      <div className={styles.providers}>
        {qq && <ThirdPartyLoginButton provider="qq" disabled={busy} onTap={signIn.startThirdPartySignIn} />}
        {wechat && <ThirdPartyLoginButton provider="wechat" disabled={busy} onTap={signIn.startThirdPartySignIn} />}
      </div>
      <p
        className={styles.notice}
        role="note"
        aria-label={`${names.replaceAll(' ', '')}账号未注册时将自动创建账号，绑定手机号后才能聊天和互动`}
        data-testid="oauth-auto-register-notice"
      >
        <Icon name="info_outlined" size={13} color="var(--gold)" style={IN_LINE} />
        使用 {names}登录时，若账号不存在将自动注册，绑定手机号后才能聊天和互动
      </p>
      {wechat && (
        <p className={styles.notice} data-testid="wechat-login-limit-notice">
          <Icon name="error_outline" size={13} style={IN_LINE} />
          微信登录达到官方次数限制时，请使用手机号{qq && '或 QQ '}登录
        </p>
      )}
    </>
  )
}

export function SignInForm({ signIn }: { signIn: SignIn }) {
  const { passwordMode, errorText, status } = useHolder(signIn.state)
  const offered = useHolder(loginOptions)
  // A failed attempt has another status, so the buttons work again as soon as the error is shown.
  const busy = status === 'loading'
  // Names the mode that a tap leads to, not the current one.
  const otherWay = passwordMode ? '手机号验证码登录' : '账号密码登录'
  // Reads the fields at the moment of the tap, so this component does not have to follow each
  // keystroke.
  const openPasswordReset = () => {
    const { account, phone } = signIn.fields.get()
    // The account field also takes names that are no phone number. The reset page therefore gets
    // the account only if it is a mainland number, and otherwise the number from the code form,
    // which may be empty. With the account 'tide' and the phone '13800000004', it gets
    // '13800000004'.
    void router.push('/forgotPassword', isMainlandPhone(account) ? account : phone)
  }
  return (
    <div className={styles.form}>
      <BrandHeader />
      <p className={styles.greeting}>{useHolder(isFirstVisit) ? '欢迎来到' : '欢迎回来'}</p>
      <h1 className={styles.name}>澜汀</h1>
      <FormCard>{passwordMode ? <PasswordFields signIn={signIn} /> : <CodeFields signIn={signIn} />}</FormCard>
      <FormErrorBanner message={errorText} />
      <div className={styles.modes}>
        <Tappable label={otherWay} testId="login-mode-switch" onTap={signIn.toggleSignInMode}>
          {otherWay}
        </Tappable>
        {passwordMode ? (
          <Tappable testId="login-forgot-password" onTap={openPasswordReset}>
            忘记密码？
          </Tappable>
        ) : (
          <span>新号码验证后会先确认，再创建账号</span>
        )}
      </div>
      <PrimaryActionButton
        label="登 录"
        busy={busy}
        testId="login-submit"
        onTap={passwordMode ? signIn.signInWithPassword : signIn.signInWithSmsCode}
      />
      <OtherWays signIn={signIn} offered={offered} busy={busy} />
      <SignInConsentBlock signIn={signIn} />
    </div>
  )
}
