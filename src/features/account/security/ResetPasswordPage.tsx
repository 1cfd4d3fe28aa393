/*
 * Shows the form that replaces a forgotten password with the help of a code sent to a phone
 * number. The holder from `createPasswordReset` owns the fields and the requests, and the page
 * keeps no state of its own. Each edit goes to `reset.edit`, and the changed state comes back
 * through `useHolder`. The code row and the main button start `sendCode` and `submit` on the same
 * holder.
 */
import { useHolder } from '@/core/holders'
import { useBackGuard, usePageHolder } from '@/core/router'
import { openAccountPicker } from '@/features/account/accountPicker'
import { CodeInputRow } from '@/shared/phoneCodes'
import { mustWaitForSending } from '@/ui/feedback'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormNotice } from '@/ui/form/FormNotice'
import { FormBody, FormBottomBar, FormPage } from '@/ui/form/FormPage'
import { FormSection } from '@/ui/form/FormSection'
import { FormFieldLabel, FormTextField } from '@/ui/form/FormTextField'
import { showGoToLoginDialog } from './goToLoginDialog'
import { NewPasswordFields } from './NewPasswordFields'
import { createPasswordReset } from './passwordReset'
import { wholePhone } from './typedPhone'

/**
 * The caller must name `phone` but may pass undefined. The default turns that into an empty text,
 * so the reset gets a string.
 */
export default function ResetPasswordPage({ phone: givenPhone = '' }: { phone: string | undefined }) {
  const reset = usePageHolder((page) =>
    createPasswordReset(page, givenPhone, {
      pickAccount: openAccountPicker,
      tellDone: (message) => showGoToLoginDialog({ title: '密码已重设', message, dropTokens: false }),
    }),
  )
  // Whatever the state holds besides these three fields is spread into `NewPasswordFields`, so a
  // field added to the state also reaches that component unless it is named here.
  const { phone, code, saving, ...passwords } = useHolder(reset.state)
  // The result is negated: the guard answers true while `mustWaitForSending` returns false for the
  // current `saving`.
  useBackGuard(() => !mustWaitForSending(saving))
  return (
    <FormPage
      title="忘记密码"
      bottomBar={
        <FormBottomBar>
          <FormMainButton
            label="重设密码"
            icon="lock_reset"
            busy={saving}
            testId="forgot-submit"
            onTap={() => void reset.submit()}
          />
        </FormBottomBar>
      }
    >
      <FormBody>
        <FormSection
          title="验证手机号"
          icon="phone_iphone"
          description="输入账号绑定的手机号，收到验证码后就能设新密码"
        >
          <FormTextField
            label="手机号"
            hint="11 位手机号"
            value={phone}
            onChange={(text) => reset.edit({ phone: text })}
            inputMode="tel"
            autoComplete="tel"
            formatters={wholePhone}
            testId="forgot-phone"
          />
          <div>
            <FormFieldLabel label="验证码" />
            <CodeInputRow
              value={code}
              onChange={(text) => reset.edit({ code: text })}
              phone={phone}
              requestCode={reset.sendCode}
              fieldTestId="forgot-code"
              buttonTestId="forgot-send"
            />
          </div>
        </FormSection>
        <FormSection title="设置新密码" icon="lock" description="6～128 位，建议字母和数字混合">
          <NewPasswordFields
            {...passwords}
            onEdit={reset.edit}
            passwordTestId="forgot-password"
            repeatTestId="forgot-confirm"
          />
        </FormSection>
        <FormNotice text="一个手机号绑定了多个账号的话，验证后会让你选要重设密码的那个账号" />
      </FormBody>
    </FormPage>
  )
}
