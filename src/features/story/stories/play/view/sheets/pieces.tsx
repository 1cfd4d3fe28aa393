/*
 * Small building blocks that the story sheets share: a header, a menu row, a preview of a message
 * and a labelled note. They keep no state and draw just what their props contain. Header and row
 * pass their colour to the stylesheet through one custom property.
 */
import type { CSSProperties } from 'react'
import { Icon, type IconName } from '@/ui/Icon'
import { isFromUser, isNarratorLine, type StoryMessage } from '../../../records/storyMessage'
import styles from './pieces.module.css'

/**
 * The cast is needed because the CSSProperties type doesn't know custom properties such as --tone.
 */
const toneOf = (color: string) => ({ '--tone': color }) as CSSProperties

interface SheetHeaderProps {
  icon: IconName
  title: string
  note: string
  color?: string
}

export const SheetHeader = ({ icon, title, note, color = 'var(--accent-light)' }: SheetHeaderProps) => (
  <header className={styles.header} style={toneOf(color)}>
    <Icon name={icon} size={24} />
    <div>
      <h2>{title}</h2>
      <p>{note}</p>
    </div>
  </header>
)

interface StoryMenuRowProps extends SheetHeaderProps {
  onTap: () => void
  testId?: string
}

/**
 * Takes the header's props, including its default colour, and adds the tap. The arrow at the end
 * is fixed.
 */
export const StoryMenuRow = (props: StoryMenuRowProps) => {
  const { icon, title, note, color = 'var(--accent-light)', onTap, testId } = props
  return (
    <button type="button" className={styles.row} style={toneOf(color)} data-testid={testId} onClick={onTap}>
      <Icon name={icon} size={21} />
      <span className={styles.words}>
        {title}
        <small>{note}</small>
      </span>
      <Icon name="chevron_right" size={20} />
    </button>
  )
}

/**
 * The user is checked first, then the narrator. A line whose type is CHARACTER but whose sender id
 * is the narrator's is thus shown as 旁白 and not under its own sender name.
 */
export function MessagePreviewCard({ message, userName }: { message: StoryMessage; userName: string }) {
  const speaker = isFromUser(message) ? userName : isNarratorLine(message) ? '旁白' : message.senderName
  return (
    <div className={styles.preview}>
      <p>
        {speaker}：{message.content.trim()}
      </p>
    </div>
  )
}

export const NoteField = ({ label, value }: { label: string; value: string }) => (
  <dl className={styles.note}>
    <dt>{label}</dt>
    <dd>{value}</dd>
  </dl>
)
