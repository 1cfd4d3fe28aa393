/*
 * Lists the users someone has blocked and lets them be unblocked after a confirmation. The list
 * object made for the page loads the entries, keeps the total and tracks which users are being
 * unblocked; the page draws that state and passes taps on. The confirmation dialog is handed to
 * the list when it is created, so the row's tap goes straight to `list.unblock`.
 */
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { TextButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { AppDialog, showAppDialog } from '@/ui/sheets'
import { useNetworkReturn } from '@/ui/useNetworkReturn'
import { BlockedUserRow } from './BlockedUserRow'
import styles from './BlockedUsersPage.module.css'
import type { BlockedUser } from './blockedUser'
import { createBlockedUserList } from './blockedUsers'

/**
 * The answer is true from the button “解除” and false from “取消”. It names the user, because the rows
 * look alike and a tap can hit the wrong one.
 */
const confirmUnblocking = ({ userName }: BlockedUser) =>
  showAppDialog<boolean>(({ close }) => (
    <AppDialog
      title="解除拉黑"
      message={`确定要解除对“${userName}”的拉黑吗？`}
      actions={
        <>
          <TextButton label="取消" color="var(--text-secondary)" onTap={() => close(false)} />
          <button type="button" className={styles.confirm} onClick={() => close(true)}>
            解除
          </button>
        </>
      }
    />
  ))

interface BlockStateViewProps {
  icon: IconName
  title: string
  body: string
  /**
   * Left out for the empty list, where there is nothing to retry; the button then disappears as
   * well.
   */
  onRetry?: () => void
}

function BlockStateView({ icon, title, body, onRetry }: BlockStateViewProps) {
  // Repeats a failed load without a tap once the network is back. The hook is called even without
  // `onRetry`, since hooks must run in the same order at each render; the optional call then does
  // nothing.
  useNetworkReturn(() => onRetry?.())
  return (
    <section className={styles.state}>
      <span className={styles.emblem}>
        <Icon name={icon} size={28} />
      </span>
      <h2>{title}</h2>
      <p>{body}</p>
      {onRetry && (
        <button type="button" className={styles.retry} onClick={onRetry}>
          <Icon name="refresh" size={18} />
          重试
        </button>
      )}
    </section>
  )
}

export default function BlockedUsersPage() {
  const list = usePageHolder(() => createBlockedUserList(confirmUnblocking))
  // An unknown total counts as 0, which hides the number in the title bar. There, `total > 0 &&`
  // yields false for 0, which React doesn't draw, whereas `total &&` would print a "0".
  const total = useHolder(list.state, (state) => state.total) ?? 0
  // Holds user ids and not a single flag, so several rows can be busy at the same time while the
  // others stay usable.
  const unblocking = useHolder(list.unblocking)
  return (
    <PageFrame
      title="拉黑列表"
      actions={total > 0 && <span className={styles.total}>{total}</span>}
      onRefresh={list.refresh}
      className={styles.page}
    >
      <PagedList
        list={list}
        empty={<BlockStateView icon="block" title="暂无拉黑用户" body="你拉黑的用户会出现在这里" />}
        failed={(error, retry) => (
          <BlockStateView
            icon="cloud_off"
            title="拉黑列表加载失败"
            body={apiErrorTextOr(error, '请稍后重试')}
            onRetry={retry}
          />
        )}
        end=""
      >
        {(users) => (
          <ul className={styles.list}>
            {users.map((user) => (
              <BlockedUserRow
                key={user.userId}
                user={user}
                busy={unblocking.has(user.userId)}
                onUnblock={() => void list.unblock(user)}
              />
            ))}
          </ul>
        )}
      </PagedList>
    </PageFrame>
  )
}
