/*
 * Draws the part below the letter, which is one of three things: a notice why no reply is there,
 * the reply itself, or a sign that it is being written. findNotice is asked first, and only when
 * it has nothing to say does the choice between the other two depend on the reply's status and
 * text. The reply reuses the paper and the body style of the letter.
 */
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { TypingDots } from '@/ui/decorations/TypingDots'
import { Icon, type IconName } from '@/ui/Icon'
import { formatLetterTime, isCancelled, isReplyReady, isScheduled, type MailTone, type TimeMailLetter } from '../letter'
import look from '../look/mailLook.module.css'
import { TimeMailAvatar, ToneTile } from '../look/pieces'
import { LetterLines, TimeMailLetterPaper } from '../look/TimeMailLetterPaper'
import letterStyles from './LetterSheet.module.css'
import styles from './ReplySection.module.css'

/**
 * The tone serves twice: as a class name in `mailLook.module.css` for the whole notice and as the
 * tone of its icon tile.
 */
interface Notice {
  icon: IconName
  tone: MailTone
  title: string
  text: string
}

/** Explains why there is no reply. Returns undefined if it has arrived or is being written. */
function findNotice(letter: TimeMailLetter): Notice | undefined {
  const { failureReason, replyStatus } = letter
  // Comes before all checks of the reply status, so a letter that wants no reply never shows a
  // failed or pending one.
  if (!letter.isReplyRequested)
    return {
      icon: 'trending_flat',
      tone: 'teal',
      title: '这是一封不等回音的信',
      text: '它只负责抵达，不会生成智能体回信。',
    }
  // READY alone isn't enough. With an empty text the later checks still run, and if none of them
  // matches, the section shows the writing indicator instead of a blank sheet.
  if (isReplyReady(letter) && letter.replyContent) return undefined
  if (replyStatus === 'WAITING_ENERGY')
    return {
      icon: 'bolt',
      tone: 'amber',
      title: '回信停在了中转站',
      text: failureReason ?? '可以免费重新等待回信，不会重复扣除寄信邮资。',
    }
  if (replyStatus === 'FAILED')
    return {
      icon: 'error_outline',
      tone: 'rose',
      title: '回信这次没有抵达',
      text: failureReason ?? '模型生成失败，可以稍后免费重试，邮资不会重复扣除。',
    }
  // The delivery state is looked at only after the failures, so a letter that is both SCHEDULED
  // and FAILED explains the failure. This matches LetterPage, which offers the retry in that case.
  if (isScheduled(letter))
    return {
      icon: 'hourglass_top',
      tone: 'amber',
      title: '信封还没有到达未来',
      text: '抵达后智能体才会读到这封信并开始写回信。',
    }
  if (isCancelled(letter))
    return {
      icon: 'undo',
      tone: 'muted',
      title: '这封信已被撤回',
      text: '它没有送到对方手中，也不会产生回信；已支付的寄信邮资不退还。',
    }
  // Left over are letters that are neither scheduled nor withdrawn and whose reply is still
  // expected, for instance with PENDING or PROCESSING.
  return undefined
}

export function ReplySection({ letter }: { letter: TimeMailLetter }) {
  const notice = findNotice(letter)
  if (notice)
    return (
      <section className={`${look[notice.tone]} ${styles.notice}`}>
        <ToneTile icon={notice.icon} tone={notice.tone} />
        <div>
          <h2>{notice.title}</h2>
          <p>{notice.text}</p>
        </div>
      </section>
    )
  // Repeats the test from findNotice, because undefined from there has two meanings: the reply is
  // here, or it is still being written.
  return isReplyReady(letter) && letter.replyContent ? (
    <Reply letter={letter} />
  ) : (
    <ReplyWritingIndicator letter={letter} />
  )
}

const ReplyWritingIndicator = ({ letter: { agentName, agentAvatarUrl } }: { letter: TimeMailLetter }) => (
  <section className={`${look.accent} ${styles.notice}`} role="status">
    <TimeMailAvatar src={agentAvatarUrl} size={42} />
    <div>
      <h2>{agentName} 正在写回信</h2>
      <p>可以先离开，回信抵达后会通知你</p>
    </div>
    <TypingDots />
  </section>
)

/**
 * The cost shown is the postage of the user's letter, not a price for the reply. The paper code is
 * compared in upper case, so 'ink' is replaced by 'MOON' as well, while other codes are passed on
 * unchanged.
 */
function Reply({ letter }: { letter: TimeMailLetter }) {
  const { agentName, agentAvatarUrl, repliedAt, energyCost, paperCode, replyContent } = letter
  return (
    <section className={styles.reply}>
      <header className={styles.writer}>
        <TimeMailAvatar src={agentAvatarUrl} size={38} />
        <div>
          <h2>{agentName} 的回信</h2>
          <p>{formatLetterTime(repliedAt)}</p>
        </div>
        <span className={styles.cost}>
          <Icon name="bolt" size={15} />
          已付邮资 {energyCost}
        </span>
      </header>
      <MicroChatAiDisclosureLine
        text="这封回信由人工智能生成 · 角色并非真人"
        color="var(--text-secondary)"
        ground="transparent"
        align="start"
      />
      {/* a reply would be hard to read on dark paper */}
      <TimeMailLetterPaper code={paperCode.toUpperCase() === 'INK' ? 'MOON' : paperCode}>
        <LetterLines>
          <p className={letterStyles.body}>{replyContent}</p>
        </LetterLines>
      </TimeMailLetterPaper>
    </section>
  )
}
