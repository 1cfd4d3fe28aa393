/*
 * Draws the second step of changing a password: the checked account, a field for the new password
 * and one for repeating it. The texts are kept in `change`, while this component adds the hints
 * shown during typing and the show or hide switches. The keyboard leads from the first field to
 * the second and from there to `submit`, which the button calls too.
 */
import { useRef, useState } from 'react'
import { useHolder } from '@/core/holders'
import type { TextField } from '@/ui/form/TextInput'
import { validateNewPassword } from './accountCheckAnswers'
import { canChangePassword, type createPasswordChange } from './passwordChange'
import {
  AccountRow,
  FieldSectionLabel,
  PasswordCard,
  PasswordHeaderCard,
  PasswordInputRow,
  PasswordNoteCard,
  PasswordPrimaryButton,
} from './passwordPieces'
import { useFocusAfterArrival } from './useFocusAfterArrival'

export function NewPasswordStep({ change }: { change: ReturnType<typeof createPasswordChange> }) {
  const state = useHolder(change.state)
  const { newPassword, confirmation } = state
  // Each field has its own switch, so showing one password leaves the other hidden. Both are
  // local, so they start hidden again whenever this step is mounted anew.
  const [isNewShown, setNewShown] = useState(false)
  const [isRepeatShown, setRepeatShown] = useState(false)
  const newField = useRef<TextField>(null)
  const repeatField = useRef<TextField>(null)
  useFocusAfterArrival(newField)

  // Blanks at either end don't count for the hints, while blanks inside stay and reach
  // `validateNewPassword`. A field with nothing but blanks becomes empty here and shows no error.
  const password = newPassword.trim()
  // An untouched repeat field isn't called different. After that the comparison runs at each
  // keystroke: with 'abc123' above, 'abc' shows the error, and 'abc123' or 'abc123 ' clears it.
  const differs = confirmation !== '' && confirmation.trim() !== password
  // Takes the focus off the last field before sending, so that an on-screen keyboard closes and
  // leaves room for the result.
  const submit = () => {
    repeatField.current?.blur()
    void change.change()
  }
  return (
    <>
      <PasswordHeaderCard icon="lock_reset" title="设置新密码" body="账号已核查通过，请输入新的登录密码。" />
      <AccountRow verified icon="how_to_reg" label="已核查" account={state.fullAccount} />
      <PasswordCard>
        <FieldSectionLabel label="新密码" note="密码长度 6 - 32 位，不能包含空格" />
        <PasswordInputRow
          ref={newField}
          icon="lock"
          hint="请输入新密码"
          value={newPassword}
          onChange={(text) => change.edit({ newPassword: text })}
          enterKeyHint="next"
          autoComplete="new-password"
          shown={isNewShown}
          onToggleShown={() => setNewShown(!isNewShown)}
          error={password ? validateNewPassword(password) : undefined}
          onSubmit={() => repeatField.current?.focus()}
          testId="password-new"
        />
        <PasswordInputRow
          ref={repeatField}
          icon="key"
          hint="请再次输入新密码"
          value={confirmation}
          onChange={(text) => change.edit({ confirmation: text })}
          enterKeyHint="done"
          autoComplete="new-password"
          shown={isRepeatShown}
          onToggleShown={() => setRepeatShown(!isRepeatShown)}
          error={differs ? '两次密码不一致' : undefined}
          onSubmit={submit}
          testId="password-repeat"
        />
      </PasswordCard>
      <PasswordPrimaryButton
        label="确认修改"
        busyLabel="修改中..."
        enabled={canChangePassword(state)}
        busy={state.changing}
        testId="password-change"
        onTap={submit}
      />
      <PasswordNoteCard text="提交时会携带完整账号与核查凭证，后端会再次确认账号一致后再修改密码。" />
    </>
  )
}
