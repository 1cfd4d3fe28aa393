import { useHolder } from '@/core/holders'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { askAppealReason } from './AppealFormSheet'
import { type ContentReviewStatus, type ReviewSection, reviewRows, sectionLabel } from './contentReview'
import { followReview, keepAppeal, type ReviewPhase, type ReviewProgress, recallAppeal } from './reviewProgress'
import styles from './reviewSheets.module.css'
import type { ReviewSheetOptions } from './showReviewStatusSheet'

interface PhaseWords {
  readonly icon: IconName
  readonly tone?: 'good' | 'bad' | 'waiting'
  readonly title: string
  readonly message: string
  /** The label of the only button. A rejection has other buttons. */
  readonly button: string
}

const REVIEWING: PhaseWords = {
  icon: 'shield_outlined',
  title: '正在做安全检查',
  message: '通常几秒就好。检查通过后就可以开始聊天，关掉这个窗口也不影响检查。',
  button: '先关闭',
}

const WORDS: Record<ReviewPhase, PhaseWords> = {
  loading: REVIEWING,
  reviewing: REVIEWING,
  passed: {
    icon: 'verified_user',
    tone: 'good',
    title: '安全检查已通过',
    message: '现在可以开始聊天了。',
    button: '好的',
  },
  rejected: {
    icon: 'error_outline',
    tone: 'bad',
    title: '安全检查未通过',
    message: '部分内容不符合平台规范，修改后重新保存会立即重新检查。',
    button: '关闭',
  },
  manual: {
    icon: 'hourglass_top',
    tone: 'waiting',
    title: '已转人工复核',
    message: '审核员会尽快处理（一般 24 小时内），结果会通过系统通知告诉你。也可以修改后重新保存，会立即重新检查。',
    button: '知道了',
  },
  timeout: {
    icon: 'schedule',
    title: '检查时间比平时久一些',
    message: '结果出来后会通过系统通知告诉你，你可以先去做别的事。',
    button: '知道了',
  },
  unavailable: {
    icon: 'schedule',
    title: '暂时查不到检查结果',
    message: '结果出来后会通过系统通知告诉你。',
    button: '知道了',
  },
  appealed: {
    icon: 'hourglass_top',
    title: '已提交人工复审',
    message: '审核员处理后会通过系统通知告诉你结果。',
    button: '知道了',
  },
}

interface ContentReviewSheetProps {
  progress: ReviewProgress
  agentId: string
  /** `next` is what the author wants to do afterwards. */
  onClose: (next?: 'edit' | 'chat') => void
  canEdit: boolean
  canChat: boolean
}

function ContentReviewSheet({ progress, agentId, onClose, canEdit, canChat }: ContentReviewSheetProps) {
  const { phase, status, appealing } = useHolder(progress.state)
  const { icon, tone, title, message, button } = WORDS[phase]
  const isRejected = phase === 'rejected'
  const leadsToChat = phase === 'passed' && canChat
  const appeal = async () => {
    const reason = await askAppealReason(recallAppeal(agentId), (text) => keepAppeal(agentId, text))
    if (reason) await progress.appeal(reason)
  }
  return (
    <AppBottomSheet padding="8px 20px 16px" testId="content-review-sheet">
      <div
        className={styles.phase}
        data-tone={tone}
        data-testid={`content-review-${phase.replace('loading', 'reviewing')}`}
      >
        <span className={styles.emblem}>
          <Icon name={icon} size={26} />
        </span>
        <h2 className={styles.title} data-testid="content-review-sheet-title">
          {title}
        </h2>
        <p className={styles.message}>{(isRejected && status?.reason.trim()) || message}</p>
        {title === REVIEWING.title && <Spinner size={22} />}
      </div>
      {isRejected && status && <ReviewRows status={status} />}
      <div className={styles.buttons}>
        {isRejected && canEdit && (
          <PrimaryButton label="去修改" testId="content-review-edit" onTap={() => onClose('edit')} />
        )}
        {isRejected && status?.canAppeal && (
          <SecondaryButton label="申请人工复审" busy={appealing} testId="content-review-appeal" onTap={appeal} />
        )}
        {leadsToChat && <PrimaryButton label="开始聊天" testId="content-review-chat" onTap={() => onClose('chat')} />}
        {isRejected || leadsToChat || title === REVIEWING.title ? (
          <SecondaryButton label={button} onTap={() => onClose()} />
        ) : (
          <PrimaryButton label={button} onTap={() => onClose()} />
        )}
      </div>
    </AppBottomSheet>
  )
}

const ReviewRows = ({ status }: { status: ContentReviewStatus }) => (
  <ul className={styles.rows}>
    {reviewRows(status).map((row, place) => {
      const key = `${place}`
      return <ReviewRow key={key} {...row} />
    })}
  </ul>
)

const ReviewRow = ({ section, reason, quote }: ReviewSection) => (
  <li className={styles.row}>
    <h3>{sectionLabel(section)}</h3>
    {reason && <p>{reason}</p>}
    {quote && <blockquote>「{quote}」</blockquote>}
  </li>
)

export async function openContentReviewSheet(options: ReviewSheetOptions): Promise<ContentReviewStatus | undefined> {
  const { agentId, kind, initial, onEdit, onChat } = options
  const progress = followReview({ agentId, kind }, initial)
  const next = await showAppSheet<'edit' | 'chat'>(({ close }) => (
    <ContentReviewSheet
      progress={progress}
      agentId={agentId}
      canEdit={onEdit !== undefined}
      canChat={onChat !== undefined}
      onClose={close}
    />
  ))
  if (next === 'edit') onEdit?.()
  if (next === 'chat') onChat?.()
  return progress.state.get().status
}
