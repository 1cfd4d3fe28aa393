/*
 * Moves an account to another phone number in two steps: the user proves who they are, by a code
 * sent to the old number or by password, then enters the new number and its code. All input and
 * progress live in the object from `createPhoneChange`; the sections edit it, and the one button
 * at the bottom calls its `submit` in both steps. A `ticket` in the state marks the first step as
 * passed and switches the form. Accounts without a number are sent to bind one first.
 */
import { useHolder } from '@/core/holders'
import { phoneBindingStatus } from '@/core/phoneBinding'
import { useBackGuard, usePageHolder } from '@/core/router'
import { showBindLimitDialog } from '@/shared/phoneBinding'
import { CodeInputRow, PasswordInput, PhoneChangeSteps } from '@/shared/phoneCodes'
import { mustWaitForSending } from '@/ui/feedback'
import { FormMainButton, FormSecondaryButton } from '@/ui/form/FormButtons'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { FormNotice } from '@/ui/form/FormNotice'
import { FormBody, FormBottomBar, FormPage } from '@/ui/form/FormPage'
import { FormSection } from '@/ui/form/FormSection'
import { FormFieldLabel, FormTextField } from '@/ui/form/FormTextField'
import { askInDialog } from '@/ui/sheets'
import { EmptyStateView, LoadingView } from '@/ui/states'
import styles from './ChangePhonePage.module.css'
import { showGoToLoginDialog } from './goToLoginDialog'
import { createPhoneChange } from './phoneChange'
import { wholePhone } from './typedPhone'

type PhoneChange = ReturnType<typeof createPhoneChange>

/**
 * Has a single button, since there is nothing to choose. The caller supplies the reason, and the
 * title says what can't be done.
 */
const tellConflict = (message: string) =>
  askInDialog({
    icon: 'warning_amber',
    iconColor: 'var(--gold)',
    title: '不能换绑到这个手机号',
    message,
    actions: [{ label: '知道了', value: true, testId: 'change-phone-conflict-ok' }],
  })

/**
 * `as const` keeps the values as the literals 'sms' and 'password' instead of plain strings. The
 * state stores this choice as the boolean `byPassword`, so `ProofSection` translates in both
 * directions; a third way would need more than an entry here.
 */
const WAYS = [
  { value: 'sms', label: '原手机号验证码' },
  { value: 'password', label: '登录密码' },
] as const

/**
 * `currentPhone` is empty when the number isn't known. The description is then empty too, and the
 * code's label says “原手机号” in place of the number, so the section still reads properly.
 */
function ProofSection({ change, currentPhone }: { change: PhoneChange; currentPhone: string }) {
  // `change.edit` gets just the field that changed, such as `{ oldCode: text }`. The proof by
  // password exists for numbers that no longer receive messages.
  const { byPassword, oldCode, password } = useHolder(change.state)
  return (
    <FormSection title="验证是你本人" icon="verified_user" description={currentPhone && `当前绑定：${currentPhone}`}>
      <FormSegmentedChoice
        items={WAYS}
        value={byPassword ? 'password' : 'sms'}
        onChange={(way) => change.edit({ byPassword: way === 'password' })}
        label="验证方式"
      />
      {byPassword ? (
        <>
          <PasswordInput
            label="登录密码"
            value={password}
            onChange={(text) => change.edit({ password: text })}
            autoComplete="current-password"
            testId="change-phone-password"
          />
          <FormNotice text="原号码已经停用、收不到短信时用这个" />
        </>
      ) : (
        <div>
          <FormFieldLabel label={`发到 ${currentPhone || '原手机号'} 的验证码`} />
          <CodeInputRow
            value={oldCode}
            onChange={(text) => change.edit({ oldCode: text })}
            phone={currentPhone}
            requestCode={change.sendOldCode}
            fieldTestId="change-phone-old-code"
            buttonTestId="change-phone-old-send"
          />
        </div>
      )}
    </FormSection>
  )
}

/**
 * Appears once a ticket exists. The code row is given the number as typed so far, so it follows
 * each edit of the field above it.
 */
function NewPhoneSection({ change }: { change: PhoneChange }) {
  const { newPhone, newCode } = useHolder(change.state)
  return (
    <FormSection title="绑定新号码" icon="phone_iphone" description="10 分钟内完成，超时要重新验证">
      <FormTextField
        label="新手机号"
        hint="11 位手机号"
        value={newPhone}
        onChange={(text) => change.edit({ newPhone: text })}
        inputMode="tel"
        autoComplete="tel"
        formatters={wholePhone}
        testId="change-phone-new"
      />
      <div>
        <FormFieldLabel label="新号码收到的验证码" />
        <CodeInputRow
          value={newCode}
          onChange={(text) => change.edit({ newCode: text })}
          phone={newPhone}
          requestCode={change.sendNewCode}
          fieldTestId="change-phone-new-code"
          buttonTestId="change-phone-new-send"
        />
      </div>
    </FormSection>
  )
}

export default function ChangePhonePage() {
  const change = usePageHolder((page) => {
    // The dialogs are passed in, so the change object decides when to tell the user something and
    // this page decides how it looks.
    const change = createPhoneChange(page, {
      tellLimit: showBindLimitDialog,
      tellConflict,
      // The message shows the `phone` handed over by the change object, not the text in the form.
      // It also prepares the user for being logged out on all devices.
      tellDone: (phone) =>
        showGoToLoginDialog({
          title: '换绑成功',
          message: `现在绑定的是 ${phone}。为了安全，所有设备都需要重新登录。`,
        }),
    })
    // Loading starts where the object is created and not in the component body, where each render
    // would start it again.
    void change.load()
    return change
  })
  const { loading, saving, ticket } = useHolder(change.state)
  // Users who left now wouldn't learn which number the account has.
  useBackGuard(() => !mustWaitForSending(saving))
  const status = useHolder(phoneBindingStatus)
  // If the status couldn't be loaded, the form can still be used, because the service checks it.
  const isBound = status?.bound ?? true
  // The ticket alone decides the step: the progress bar, the button's label and icon, and the
  // section shown all derive from it. Should it become undefined again, the form returns to the
  // first step.
  const isVerified = ticket !== undefined

  // Covers two cases, still loading and known to be unbound, with loading shown first. This early
  // return has to stay below all the hooks, because React needs the same hooks at each render.
  if (loading || !isBound)
    return (
      <FormPage title="换绑手机号">
        {loading ? (
          <LoadingView />
        ) : (
          <div className={styles.unbound}>
            <EmptyStateView icon="phone_iphone" title="你还没有绑定手机号" message="绑定后才能聊天、发帖和评论">
              <FormSecondaryButton
                label="去绑定"
                icon="link"
                testId="change-phone-go-bind"
                onTap={() => void change.bindFirst()}
              />
            </EmptyStateView>
          </div>
        )}
      </FormPage>
    )
  // An unknown phone is passed on as an empty string, for which `ProofSection` has its own
  // wording.
  return (
    <FormPage
      title="换绑手机号"
      bottomBar={
        <FormBottomBar>
          <FormMainButton
            label={isVerified ? '确认换绑' : '下一步'}
            icon={isVerified ? 'check' : 'arrow_forward'}
            busy={saving}
            testId="change-phone-submit"
            onTap={() => void change.submit()}
          />
        </FormBottomBar>
      }
    >
      <FormBody>
        <PhoneChangeSteps step={isVerified ? 2 : 1} />
        {isVerified ? (
          <NewPhoneSection change={change} />
        ) : (
          <ProofSection change={change} currentPhone={status?.phone ?? ''} />
        )}
        <FormNotice text="换绑成功后，所有设备都需要重新登录；以后用新号码登录和找回密码" />
      </FormBody>
    </FormPage>
  )
}
