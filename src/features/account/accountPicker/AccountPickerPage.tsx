/*
 * Lists the candidate accounts of a phone number and hands the tapped one to the picker, which
 * runs `onSelect`, shows notices and closes the page with the result. The page draws from the
 * picker's state: `selectingUserId` locks the rows and the way back, and `errorText` fills the
 * banner. The purpose of the choice picks the wording here and in the notices.
 */
import { type AccountCandidate, isAccountChoiceExpired, type PendingAccountChoice } from '@/core/accounts'
import { useHolder } from '@/core/holders'
import { phoneBindingStatus } from '@/core/phoneBinding'
import { router, useBackGuard, usePageHolder } from '@/core/router'
import { haptic } from '@/platform/phone'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { Icon } from '@/ui/Icon'
import { RoundBackButton } from '@/ui/RoundBackButton'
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
  /**
   * Its promise may reject: the picker turns that into a notice or an error text, so callers
   * needn't catch it for the page's sake.
   */
  onSelect: (account: AccountCandidate) => Promise<unknown>
}

export default function AccountPickerPage({ choice, onSelect }: AccountPickerPageProps) {
  const { purpose, candidates } = choice
  const picker = usePageHolder((page) => createAccountPicker(page, choice, onSelect, pickerNotices(purpose)))
  const { selectingUserId, errorText } = useHolder(picker.state)
  // Falls back to 3 until the binding status is known.
  const maxAccounts = useHolder(phoneBindingStatus, (status) => status?.maxAccountsPerPhone ?? 3)
  const isSelecting = selectingUserId !== undefined
  // Leaving in the middle of a selection would lose its outcome, though the service may already
  // have used up the ticket. The round back button is switched off for the same time.
  useBackGuard(() => !isSelecting)

  const select = (account: AccountCandidate) => {
    // An expired choice brings up a notice instead of a selection, so the tap isn't confirmed by a
    // vibration. The picker checks the expiry itself.
    if (!isAccountChoiceExpired(choice)) haptic('selection')
    void picker.select(account)
  }
  return (
    <div className={styles.page} data-testid="account-picker">
      <RoundBackButton testId="account-picker-back" onTap={isSelecting ? undefined : () => void router.back()} />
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
      <FormErrorBanner message={errorText} />
      <p className={styles.note}>
        <Icon name="info_outlined" size={14} />
        请在验证后 10 分钟内选好，超时要重新验证。一个手机号最多可以绑定 {maxAccounts} 个账号。
      </p>
    </div>
  )
}
