export { fetchPhoneContacts } from './api'
export { showCallKeypad } from './CallKeypadSheet'
export { DialPad } from './DialPad'
export { endedCalls } from './endedCalls'
export { PhoneAvatar } from './PhoneAvatar'
export { type PhoneContact, readPhoneContact } from './phoneContact'
export { phoneTimeLabel, readPhoneTime } from './phoneTime'

/**
 * Tells the user that a number must start with 1 and have 11 digits. This is only the text, not
 * the check.
 */
export const WRONG_NUMBER = '请输入1开头的11位手机号'
