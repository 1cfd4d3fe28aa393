export { fetchPhoneBindingStatusOnce, loadPhoneBindingStatus } from './bindingStatus'
export { isBindLimitError, isBindLimitMessage, maxAccountsPerPhone, showBindLimitDialog } from './bindLimit'
export { PhoneBindHint } from './PhoneBindHint'
export {
  bindingPromptShowing,
  blockBindingPrompt,
  openBindPhonePage,
  showGuestPrompt,
  showPhoneBindingPrompt,
} from './prompt'
