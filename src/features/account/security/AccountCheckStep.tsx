/*
 * Draws the first step of changing a password, in which the user types the full account name that
 * belongs to the masked one shown. The typed text and the progress live in the `change` object,
 * not here: edits go to `change.edit`, and the button or the keyboard starts `change.check`. The
 * outcome comes back through the same state, whose `step` makes the page show the next step. A
 * link leads to the way by SMS instead.
 */
import { useRef } from 'react'
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { CharacterFormatter } from '@/ui/form/formatters'
import type { TextField } from '@/ui/form/TextInput'
import { canCheckAccount, type createPasswordChange } from './passwordChange'
import {
  AccountRow,
  FieldSectionLabel,
  PasswordCard,
  PasswordHeaderCard,
  PasswordInputRow,
  PasswordNoteCard,
  PasswordOtherWay,
  PasswordPrimaryButton,
} from './passwordPieces'
import { useFocusAfterArrival } from './useFocusAfterArrival'

/**
 * Created once for the module, so the field gets the same array at each render. The pattern
 * matches a single ASCII letter or digit.
 */
const lettersAndDigits = [new CharacterFormatter(/[a-zA-Z0-9]/)]

export function AccountCheckStep({ change }: { change: ReturnType<typeof createPasswordChange> }) {
  const state = useHolder(change.state)
  const field = useRef<TextField>(null)
  useFocusAfterArrival(field)
  // Shared by the field and the button, so that both take the focus off the field, which closes a
  // phone's on-screen keyboard, before the check starts.
  const check = () => {
    field.current?.blur()
    void change.check()
  }
  return (
    <>
      <PasswordHeaderCard
        icon="verified_user"
        title="请先确认账号"
        body="为了保护账号安全，需要输入完整账号进行核查。"
      />
      <AccountRow icon="badge" label="账号提示" account={state.maskedAccount} />
      <PasswordCard>
        <FieldSectionLabel label="完整账号" note="请输入与上方账号对应的完整账号" />
        <PasswordInputRow
          ref={field}
          icon="person"
          hint="请输入完整账号"
          value={state.account}
          onChange={(account) => change.edit({ account })}
          formatters={lettersAndDigits}
          enterKeyHint="done"
          autoComplete="username"
          onSubmit={check}
          testId="password-account"
        />
      </PasswordCard>
      <PasswordPrimaryButton
        label="核查账号"
        busyLabel="核查中..."
        enabled={canCheckAccount(state)}
        busy={state.checking}
        testId="password-check"
        onTap={check}
      />
      <PasswordOtherWay
        label="不记得完整账号？用短信验证码修改"
        testId="password-by-sms"
        onTap={() => router.replace('/setPasswordBySms')}
      />
      <PasswordNoteCard text="账号核查通过后，才可以进入密码修改页面。修改密码提交时会再次提交完整账号，进行二次确认。" />
    </>
  )
}
