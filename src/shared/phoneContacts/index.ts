export { CallKeypadSheet, showCallKeypad } from './CallKeypadSheet'
export { DialPad } from './DialPad'
export { type PhoneContact, readPhoneContact } from './phoneContact'
