/*
 * Shows one letter of the mailbox as a tappable card with avatar, text, status and stamp. The
 * folder decides which side of the exchange is shown: the inbox is about the reply, the sent
 * folder about the user's own text and the time of writing.
 */
import { Tappable } from '@/ui/buttons'
import type { MailFolder } from '../api'
import { formatLetterTime, isReplyReady, type MailTone, type TimeMailLetter } from '../letter'
import look from '../look/mailLook.module.css'
import { LetterStatusChip, TimeMailAvatar } from '../look/pieces'
import { TimeMailStamp } from '../look/TimeMailStamp'
import styles from './LetterCard.module.css'

/**
 * Looked up with the paper code exactly as the letter has it. Papers that are missing here, such
 * as MOON, get the accent tone.
 */
const PAPER_TONES: Record<string, MailTone> = { SAKURA: 'rose', AURORA: 'teal', INK: 'amber' }

interface LetterCardProps {
  letter: TimeMailLetter
  folder: MailFolder
  onOpen: () => void
}

export function LetterCard({ letter, folder, onOpen }: LetterCardProps) {
  const { agentName, agentAvatarUrl, subject, body, replyContent, isUnread, repliedAt, createTime } = letter
  const isInbox = folder === 'INBOX'
  // An inbox letter whose reply isn't ready yet still shows the user's own text, so the card isn't
  // left without an excerpt.
  const excerpt = isInbox && isReplyReady(letter) ? replyContent : body
  return (
    <Tappable
      className={`${look[PAPER_TONES[letter.paperCode] ?? 'accent']} ${styles.card} ${isUnread ? styles.unread : ''}`}
      testId="letter"
      onTap={onOpen}
    >
      <TimeMailAvatar src={agentAvatarUrl} size={46} isUnread={isUnread} />
      <span className={styles.words}>
        <span className={styles.top}>
          <b>{agentName}</b>
          <time>{formatLetterTime(isInbox ? repliedAt : createTime)}</time>
        </span>
        <span className={styles.subject}>{subject}</span>
        <span className={styles.excerpt}>{excerpt.replace(/\s+/g, ' ')}</span>
        <LetterStatusChip letter={letter} />
      </span>
      <TimeMailStamp code={letter.stampCode} size={36} />
    </Tappable>
  )
}
