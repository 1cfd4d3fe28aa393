/*
 * Draws one account as a single button: avatar, name, ids, login methods, sign-up date and, where
 * it applies, the ban. The row keeps no state: its parent says through `busy` and `enabled` what
 * is going on and learns of a tap through `onTap`. Parts without data are left out, so that no
 * empty line or chip appears.
 */
import type { AccountCandidate, AccountLoginMethod } from '@/core/accounts'
import { Icon, type IconName } from '@/ui/Icon'
import { CircularAvatar } from '@/ui/media/CircularAvatar'
import { Spinner } from '@/ui/Spinner'
import styles from './AccountCandidateRow.module.css'

/**
 * Typed as a full record, so that a login method added to `AccountLoginMethod` doesn't compile
 * until it has a label, a colour and an icon here.
 */
const METHODS: Record<AccountLoginMethod, { label: string; color: string; icon: IconName }> = {
  qq: { label: 'QQ', color: '#5DD0FF', icon: 'chat_bubble' },
  wechat: { label: '微信', color: '#5AE090', icon: 'forum' },
  password: { label: '密码', color: 'var(--text-secondary)', icon: 'lock' },
  phone: { label: '手机号', color: 'var(--gold)', icon: 'phone_iphone' },
}

interface AccountCandidateRowProps {
  account: AccountCandidate
  /** The user has tapped this account, and the service hasn't answered yet. */
  busy: boolean
  /**
   * Separate from `busy`: while one account is being selected, the picker page disables all rows,
   * but the spinner shows in the tapped one alone.
   */
  enabled: boolean
  onTap: () => void
}

/** A banned account can be tapped, too, because the service then says why it is banned. */
export function AccountCandidateRow({ account, busy, enabled, onTap }: AccountCandidateRowProps) {
  const { userId, avatarUrl, displayId, accountMasked, loginMethods, createDate, banned } = account
  // A name of nothing but spaces counts as missing, too; otherwise the button would have no
  // readable label.
  const name = account.userName.trim() || '未命名账号'
  // Missing parts are dropped before joining, so no stray dot remains: with the display id 88 and
  // no masked account this gives "ID 88", and with neither an empty text, which hides the line.
  const subtitle = [displayId && `ID ${displayId}`, accountMasked && `账号 ${accountMasked}`]
    .filter(Boolean)
    .join(' · ')
  return (
    <button
      type="button"
      className={styles.row}
      aria-label={banned ? `${name}，已封禁` : name}
      aria-busy={busy}
      data-banned={banned ? '' : undefined}
      disabled={!enabled}
      data-testid={`account-picker-item-${userId}`}
      onClick={onTap}
    >
      <span className={styles.avatar}>
        <CircularAvatar picture={avatarUrl} radius={24} />
      </span>
      <span className={styles.middle}>
        <span className={styles.nameLine}>
          <span className={styles.name}>{name}</span>
          {banned && <span className={styles.bannedChip}>已封禁</span>}
        </span>
        {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
        {(loginMethods.length > 0 || createDate) && (
          <span className={styles.chips}>
            {loginMethods.map((method) => (
              <span key={method} className={styles.chip}>
                <Icon name={METHODS[method].icon} size={12} color={METHODS[method].color} />
                {METHODS[method].label}
              </span>
            ))}
            {createDate && <span className={styles.date}>{createDate} 注册</span>}
          </span>
        )}
        {banned && <span className={styles.bannedNote}>封禁期间不能使用，点开可以看原因</span>}
      </span>
      {busy ? (
        <Spinner size={20} color="var(--gold)" />
      ) : (
        <Icon name="chevron_right" size={20} color="var(--text-dim)" />
      )}
    </button>
  )
}
