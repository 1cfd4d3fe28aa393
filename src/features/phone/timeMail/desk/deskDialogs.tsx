/*
 * Holds the questions that come up when a letter is sent, and the way out of the page.
 * `LetterWritingPage` hands them to the desk as one object. The sheet for the confirmation draws a
 * finished `Posting` and reports back through a callback, which `confirmPosting` turns into a
 * promise of yes or no.
 */
import { type Page, router } from '@/core/router'
import { Icon, type IconName } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet, showConfirmSheet } from '@/ui/sheets'
import { formatLetterTime, type TimeMailLetter } from '../letter'
import look from '../look/mailLook.module.css'
import { TimeMailActionButton, TimeMailAvatar } from '../look/pieces'
import { TimeMailStamp } from '../look/TimeMailStamp'
import { postageBreakdownText } from '../postOffice'
import styles from './deskDialogs.module.css'
import type { Posting } from './writingDesk'

const Line = ({ icon, text }: { icon: IconName; text: string }) => (
  <p className={styles.line}>
    <Icon name={icon} size={18} color="var(--accent)" />
    <span>{text}</span>
  </p>
)

/**
 * Recipient, draft, time and costs all come from the one `posting`, and nothing is calculated
 * again here. The user thus confirms the values that the caller has passed.
 */
function ConfirmPostingSheet({ posting, onConfirm }: { posting: Posting; onConfirm: () => void }) {
  // `moment` is shown for a scheduled letter. For `NOW` a fixed text takes its place, since the
  // exact minute would say nothing more.
  const { recipient, draft, moment, costs } = posting
  return (
    <div className={`${look.mail} ${look.sheet}`}>
      <AppBottomSheet padding="4px 20px 18px" testId="confirm-posting">
        <header className={styles.head}>
          <TimeMailAvatar src={recipient.avatarUrl} size={48} />
          <div>
            <b>寄给 {recipient.name}</b>
            <p>{draft.subject || '一封没有标题的信'}</p>
          </div>
          <TimeMailStamp code={draft.stampCode} size={44} />
        </header>
        {draft.delivery === 'NOW' ? (
          <Line icon="send" text="现在送达" />
        ) : (
          <Line icon="schedule" text={formatLetterTime(moment)} />
        )}
        <Line icon="bolt" text={postageBreakdownText(costs)} />
        {draft.isReplyRequested ? (
          <Line icon="reply" text="期待回信 · 不额外扣费" />
        ) : (
          <Line icon="trending_flat" text="只寄信 · 不生成回信" />
        )}
        <p className={styles.note}>信件寄出后邮资不退；回信生成失败可免费重试。</p>
        <TimeMailActionButton icon="send" label="确认寄出" testId="post-letter" onTap={onConfirm} />
      </AppBottomSheet>
    </div>
  )
}

export const deskDialogs = {
  async confirmPosting(posting: Posting): Promise<boolean> {
    // The button in the sheet closes it with `true`, and this component has no other way to
    // answer.
    const draw = ({ close }: { close: (isSure: boolean) => void }) => (
      <ConfirmPostingSheet posting={posting} onConfirm={() => close(true)} />
    )
    // A sheet that is closed in another way doesn't give `true`. The strict comparison counts that
    // as a no, so nothing is posted and paid for without a tap on the button.
    return (await showAppSheet<boolean>(draw, { barrier: 0.62, careful: true })) === true
  },
  // Asks separately, because an earlier letter that seemed lost has arrived and this one costs
  // postage again.
  askAnother: () =>
    showConfirmSheet({
      title: '上一封信已经寄出',
      message: '刚才没等到回应，其实信已经寄到了。现在这封会另收邮资，还要寄吗？',
      icon: 'mark_email_unread',
      confirmLabel: '再寄一封',
      cancelLabel: '先不寄',
      destructive: false,
    }),
  /** If the page was opened by its URL, there is no page below. Then this opens the post office. */
  leave: (page: Pick<Page, 'close'>, sent?: TimeMailLetter) =>
    router.canPop() ? page.close(sent) : router.replace('/simTimeMail'),
}
