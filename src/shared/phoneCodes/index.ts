export { sendCurrentPhoneCode, sendLoginSmsCode } from './api'
export { CodeInputRow } from './CodeInputRow'
export type { CodeRequest } from './codeCountdown'
export { PasswordInput } from './PasswordInput'
export { PhoneChangeSteps } from './PhoneChangeSteps'
export { digitsOnly, phoneFormatters } from './phoneField'
export {
  isMainlandPhone,
  isValidSmsCode,
  maskPhone,
  normalizePhone,
  withoutBlanks,
} from './phoneNumber'
export { SendCodeButton } from './SendCodeButton'
