/*
 * Lets a person whose phone number is bound to several accounts choose one of them, to log in or
 * to reset a password. The page lists the candidates of the pending choice and hands a tapped one
 * to its picker; the picker's state comes back as the busy row and the error text. While a
 * selection runs, the rows and the back button are disabled and the back guard answers false.
 */
import { type AccountCandidate, isAccountChoiceExpired, type PendingAccountChoice } from '@/core/accounts'
import { useHolder } from '@/core/holders'
import { phoneBindingStatus } from '@/core/phoneBinding'
import { router, useBackGuard, usePageHolder } from '@/core/router'
import { haptic } from '@/platform/phone'
import { Icon } from '@/ui/Icon'
import { AccountCandidateRow } from './AccountCandidateRow'
import styles from './AccountPickerPage.module.css'
import { pickerNotices } from './notices'
import { createAccountPicker } from './picker'

const TEXTS = {
  login: { title: '选择要登录的账号', end: '选一个继续' },
  passwordReset: { title: '选择要重设密码的账号', end: '新密码只会设置到你选的那个账号上' },
}

interface AccountPickerPageProps {
  choice: PendingAccountChoice
  onSelect: (account: AccountCandidate) => Promise<unknown>
}

export default function AccountPickerPage({ choice, onSelect }: AccountPickerPageProps) {
  const { purpose, candidates } = choice
  const picker = usePageHolder((page) => createAccountPicker(page, choice, onSelect, pickerNotices(purpose)))
  const { selectingUserId, errorText } = useHolder(picker.state)
  // Until the status is known, the note at the bottom speaks of 3 accounts. Later changes of the
  // status reach the text by themselves.
  const maxAccounts = useHolder(phoneBindingStatus, (status) => status?.maxAccountsPerPhone ?? 3)
  // Compared with undefined instead of tested for truth, so even an empty id would count as a
  // running selection.
  const isSelecting = selectingUserId !== undefined
  useBackGuard(() => !isSelecting)

  const select = (account: AccountCandidate) => {
    // An expired choice only loses the vibration here; the tap still goes on to the picker.
    if (!isAccountChoiceExpired(choice)) haptic('selection')
    void picker.select(account)
  }
  return (
    <div className={styles.page} data-testid="account-picker">
      <button
        type="button"
        className={styles.back}
        aria-label="返回"
        title="返回"
        disabled={isSelecting}
        data-testid="account-picker-back"
        onClick={() => void router.back()}
      >
        <Icon name="arrow_back_ios_new" size={18} />
      </button>
      <h1 className={styles.title}>{TEXTS[purpose].title}</h1>
      <p className={styles.subtitle}>
        这个手机号绑定了 {candidates.length} 个账号，{TEXTS[purpose].end}
      </p>
      <ul className={styles.list}>
        {candidates.map((account) => (
          <li key={account.userId}>
            <AccountCandidateRow
              account={account}
              busy={account.userId === selectingUserId}
              enabled={!isSelecting}
              onTap={() => select(account)}
            />
          </li>
        ))}
      </ul>
      {errorText && (
        <p className={styles.error} role="alert">
          <Icon name="error_outline" size={18} />
          {errorText}
        </p>
      )}
      <p className={styles.note}>
        <Icon name="info_outlined" size={14} />
        请在验证后 10 分钟内选好，超时要重新验证。一个手机号最多可以绑定 {maxAccounts} 个账号。
      </p>
    </div>
  )
}
