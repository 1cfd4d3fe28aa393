/*
 * Draws the user's own letter in two parts: a card that says where the letter is on its way, and
 * the sheet with its text on the chosen paper. Both are pure functions of the letter and take
 * status, wording and times from the helpers in `../letter`.
 */
import { Icon } from '@/ui/Icon'
import { formatLetterTime, isCancelled, isScheduled, letterStatusStyle, type TimeMailLetter } from '../letter'
import { ToneTile } from '../look/pieces'
import { LetterLines, TimeMailLetterPaper } from '../look/TimeMailLetterPaper'
import { TimeMailStamp } from '../look/TimeMailStamp'
import styles from './LetterSheet.module.css'

/**
 * Scheduled and withdrawn letters show the planned time, all others the actual one. A missing time
 * still gives a full sentence, such as '已于 时间未知 送达'.
 */
function describeDelivery(letter: TimeMailLetter): string {
  if (isScheduled(letter)) return `预计 ${formatLetterTime(letter.scheduledAt)} 送达`
  if (isCancelled(letter)) return `原计划 ${formatLetterTime(letter.scheduledAt)} 送达`
  return `已于 ${formatLetterTime(letter.deliveredAt)} 送达`
}

export function DeliveryStatusCard({ letter }: { letter: TimeMailLetter }) {
  const { icon, label, tone } = letterStatusStyle(letter)
  return (
    <section className={styles.status}>
      <ToneTile icon={icon} tone={tone} />
      <div>
        <h2>{label}</h2>
        <p>{describeDelivery(letter)}</p>
      </div>
      <Icon name="local_post_office" size={24} />
    </section>
  )
}

/**
 * The small line under the signature names the recipient only once the letter is no longer
 * scheduled, so a withdrawn letter also reads '寄往' and the name.
 */
export function LetterSheet({ letter }: { letter: TimeMailLetter }) {
  const { agentName, userName, subject, body, createTime, paperCode, stampCode } = letter
  return (
    <TimeMailLetterPaper code={paperCode}>
      <header className={styles.head}>
        <div>
          <h2>{subject}</h2>
          <p>写于 {formatLetterTime(createTime)}</p>
        </div>
        <TimeMailStamp code={stampCode} size={52} />
      </header>
      <LetterLines>
        <p className={styles.body}>{body}</p>
      </LetterLines>
      <footer className={styles.signature}>
        <b>{userName}</b>
        <small>{isScheduled(letter) ? '交给未来邮差' : `寄往 ${agentName}`}</small>
      </footer>
    </TimeMailLetterPaper>
  )
}
