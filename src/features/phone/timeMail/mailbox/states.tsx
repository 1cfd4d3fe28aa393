/*
 * The views that the mailbox shows while it has no letters to draw: loading, failed and empty. The
 * page uses the loading and error views before the home data exist, and the paged list uses the
 * note, the error and the empty view afterwards.
 */
import { apiErrorTextOr } from '@/core/api'
import { Icon } from '@/ui/Icon'
import { ProgressLine } from '@/ui/ProgressLine'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import type { MailFolder } from '../api'
import { TimeMailActionButton } from '../look/pieces'
import { TimeMailEnvelopeArt } from '../look/TimeMailEnvelopeArt'
import { MailboxTabs } from './MailboxTabs'
import styles from './states.module.css'

export const SortingNote = () => (
  <p className={styles.sorting} role="status">
    正在分拣信件
  </p>
)

/**
 * Imitates the banner and the tabs of the loaded page. The tabs get neither counts nor a handler,
 * which leaves them disabled.
 */
export const PostOfficeLoadingView = () => (
  <>
    <section className={styles.loading}>
      <div>
        <h2>
          <Icon name="mail" size={18} color="var(--rose)" />
          <span>邮差正在整理信箱</span>
        </h2>
        <p>正在取回你的来信与回信，请稍候片刻。</p>
        <ProgressLine label="正在取信" width={116} height={3} />
      </div>
      <TimeMailEnvelopeArt size={112} progress={0.58} />
    </section>
    <MailboxTabs folder="INBOX" />
    <SortingNote />
  </>
)

/**
 * Used for the home data as well as for the list; the fixed title is the fallback for errors
 * without a text of their own.
 */
export const PostOfficeErrorView = ({ error, onRetry }: { error: unknown; onRetry: () => void }) => (
  <LoadErrorView
    icon="markunread_mailbox"
    title={apiErrorTextOr(error, '邮局暂时无法打开')}
    color="var(--rose)"
    retryLabel="重新投递请求"
    onRetry={onRetry}
  />
)

/**
 * Only the sent folder offers a button, because the inbox fills through replies and not directly
 * through the user.
 */
export const MailboxEmptyView = ({ folder, onWrite }: { folder: MailFolder; onWrite: () => void }) =>
  folder === 'INBOX' ? (
    <EmptyStateView icon="markunread_mailbox" title="第一封回信还在未来" message="先写点想慢慢说的话吧" />
  ) : (
    <EmptyStateView icon="forward_to_inbox" title="还没有寄出过信" message="选择一位好友，把此刻留进信封">
      <TimeMailActionButton icon="edit" label="写第一封信" width={180} onTap={onWrite} />
    </EmptyStateView>
  )
