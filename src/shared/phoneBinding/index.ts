export { fetchPhoneBindingStatusOnce, loadPhoneBindingStatus } from './bindingStatus'
export { isBindLimitError, isBindLimitMessage, maxAccountsPerPhone, showBindLimitDialog } from './bindLimit'
export { PhoneBindHint } from './PhoneBindHint'
export { isBindingPhone, openBindPhonePage, showGuestPrompt, showPhoneBindingPrompt } from './prompt'
