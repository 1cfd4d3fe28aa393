/*
 * Lets a signed-in user bind a phone number, either by choice or because the account can't go on
 * without one. The holder from `createPhoneBinding` owns the fields, the error text and the
 * submission, while this component shows them and decides which ways out there are. The button and
 * the enter key of the code field share one `submit`. While it runs, the ways out are switched
 * off, so the page isn't left in the middle of a request.
 */
import { useRef } from 'react'
import { useHolder } from '@/core/holders'
import { phoneBindingStatus } from '@/core/phoneBinding'
import { router, useBackGuard, usePage, usePageHolder } from '@/core/router'
import { showBindLimitDialog } from '@/shared/phoneBinding'
import { TextButton } from '@/ui/buttons'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import type { TextField } from '@/ui/form/TextInput'
import { RoundBackButton } from '@/ui/RoundBackButton'
import styles from './BindPhonePage.module.css'
import { createPhoneBinding } from './bindPhone'
import { BindingTitle, FormCard, PhoneBindReasonCard, PrimaryActionButton } from './formPieces'
import { PhoneCodeFields } from './PhoneCodeFields'

/** Binds a phone number to the signed-in account. If `forced`, the only other way out is to sign out. */
export default function BindPhonePage({ forced }: { forced: boolean }) {
  const page = usePage()
  // The limit dialog and the navigation are passed in, so the binding logic doesn't have to import
  // them.
  const binding = usePageHolder((page) =>
    createPhoneBinding(page, forced, { tellLimit: showBindLimitDialog, open: router.go }),
  )
  const { phone, code, errorText, submitting } = useHolder(binding.state)
  // Until the status is known, the card names 3 accounts per number.
  const maxAccounts = useHolder(phoneBindingStatus, (status) => status?.maxAccountsPerPhone ?? 3)
  const phoneField = useRef<TextField>(null)
  // Covers the system's back action, which would otherwise get past the missing or disabled
  // buttons.
  useBackGuard(() => !forced && !submitting)

  // Closing with `false` tells the opener that no number was bound.
  const leave = submitting ? undefined : () => page.close(false)
  async function submit() {
    // A truthy result asks for the cursor to go back to the phone number.
    if (await binding.submit()) phoneField.current?.focus()
  }
  return (
    <div className={styles.page} data-testid="bind-phone-page">
      <div className={styles.top}>{!forced && <RoundBackButton testId="bind-phone-page-back" onTap={leave} />}</div>
      <BindingTitle
        subtitle={
          forced
            ? '你的账号还没有绑定手机号，绑定后即可继续使用'
            : '绑定后就能聊天、发帖、评论和创作；没绑定时只能随便逛逛'
        }
      />
      <PhoneBindReasonCard maxAccounts={maxAccounts} />
      <div>
        <FormCard>
          <PhoneCodeFields
            phoneRef={phoneField}
            phone={phone}
            code={code}
            onPhone={(text) => binding.edit({ phone: text })}
            onCode={(text) => binding.edit({ code: text })}
            onSend={binding.sendCode}
            onDone={submit}
          />
        </FormCard>
        <FormErrorBanner message={errorText} />
      </div>
      <div className={styles.actions}>
        <PrimaryActionButton label="完成绑定" busy={submitting} testId="bind-phone-page-submit" onTap={submit} />
        {forced ? (
          <TextButton
            label="退出登录"
            color="var(--text-secondary)"
            testId="bind-phone-page-logout"
            onTap={submitting ? undefined : () => void binding.signOut()}
          />
        ) : (
          <TextButton
            label="先逛逛，以后再绑"
            color="var(--text-secondary)"
            testId="bind-phone-page-later"
            onTap={leave}
          />
        )}
      </div>
    </div>
  )
}
