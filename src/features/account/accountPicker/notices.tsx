/*
 * Builds the two dialogs that the picker shows when an account is banned or the time to choose has
 * run out. Just the expiry text depends on the purpose.
 */
import type { AccountSelectionPurpose } from '@/core/accounts'
import { askInDialog } from '@/ui/sheets'
import type { PickerNotices } from './picker'

const EXPIRED = {
  login: '为了账号安全，验证后要在 10 分钟内选好账号。请返回重新验证后再登录。',
  passwordReset: '为了账号安全，验证后要在 10 分钟内选好账号。请返回重新获取验证码。',
}

export const pickerNotices = (purpose: AccountSelectionPurpose): PickerNotices => ({
  tellBanned: ({ userName }, message) =>
    askInDialog({
      icon: 'block',
      iconColor: 'var(--error)',
      title: `「${userName.trim() || '未命名账号'}」已被封禁`,
      message: `${message}\n\n封禁期间不能使用这个账号。可以选其他账号，如有疑问请联系客服申诉。`,
      actions: [{ label: '选其他账号', value: true, testId: 'account-picker-banned-ok' }],
    }),
  // Can't be dismissed, as an expired choice leaves nothing to go back to in the list.
  tellExpired: () =>
    askInDialog({
      icon: 'schedule',
      iconColor: 'var(--gold)',
      title: '选择已超时',
      message: EXPIRED[purpose],
      dismissible: false,
      actions: [{ label: '返回重新验证', value: true, testId: 'account-picker-expired-back' }],
    }),
})
