/*
 * Pairs a phone number field with a field for the texted code and moves the focus between them.
 * The values live in the parent, which gets each edit through callbacks. Enter leads from the
 * number to the code and from there to `onDone`.
 */
import { type RefObject, useRef } from 'react'
import { type CodeRequest, digitsOnly, phoneFormatters, SendCodeButton } from '@/shared/phoneCodes'
import type { TextField } from '@/ui/form/TextInput'
import { AuthInputField, FieldDivider } from './AuthInputField'

interface PhoneCodeFieldsProps {
  phone: string
  code: string
  onPhone: (phone: string) => void
  onCode: (code: string) => void
  onSend: CodeRequest
  /** Called for the enter key of the last field. */
  onDone: () => void
  /**
   * Lets the parent put the focus back on the number, for example after a refused submission.
   */
  phoneRef?: RefObject<TextField | null>
}

/** Fields for a phone number and for the code that is texted to it. */
export function PhoneCodeFields({ phone, code, onPhone, onCode, onSend, onDone, phoneRef }: PhoneCodeFieldsProps) {
  const codeField = useRef<TextField>(null)
  async function sendCodeThenFocus() {
    // An undefined cooldown leaves the focus where it is, so the user can still correct the
    // number.
    const cooldown = await onSend()
    const field = codeField.current
    // If the user is already in the code field, nothing is selected, as the next key would then
    // replace the digits typed so far.
    if (cooldown !== undefined && field !== document.activeElement) {
      field?.focus()
      // the new code replaces an old one
      field?.select()
    }
    // The button gets the result too, since this function stands in for `onSend`.
    return cooldown
  }
  return (
    <div>
      <AuthInputField
        ref={phoneRef}
        value={phone}
        onChange={onPhone}
        hint="手机号"
        icon="phone_iphone"
        type="tel"
        autoComplete="tel"
        formatters={phoneFormatters}
        maxLength={11}
        enterKeyHint="next"
        onSubmit={() => codeField.current?.focus()}
        testId="login-phone-input"
      />
      <FieldDivider />
      <AuthInputField
        ref={codeField}
        value={code}
        onChange={onCode}
        hint="验证码"
        icon="sms"
        inputMode="numeric"
        autoComplete="one-time-code"
        formatters={digitsOnly}
        maxLength={6}
        enterKeyHint="go"
        onSubmit={onDone}
        suffix={<SendCodeButton phone={phone} onSend={sendCodeThenFocus} />}
        testId="login-sms-code-input"
      />
    </div>
  )
}
