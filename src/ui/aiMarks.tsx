import type { CSSProperties } from 'react'
import styles from './aiMarks.module.css'
import { Icon } from './Icon'

interface AiGeneratedBadgeProps {
  fontSize: number
  ground: string
  color: string
  outline: string
  padding: CSSProperties['padding']
}

/** "AI生成" on a generated picture. Its size depends on the font size only. */
export function AiGeneratedBadge({ fontSize, ground, color, outline, padding }: AiGeneratedBadgeProps) {
  return (
    <span
      className={styles.badge}
      style={{ fontSize, padding, color, background: ground, borderColor: outline }}
      role="img"
      aria-label="人工智能生成内容"
      data-testid="ai-generated-badge"
    >
      <Icon name="auto_awesome" size={fontSize + 1} />
      AI生成
    </span>
  )
}

interface AiDisclosureLineProps {
  text: string
  color?: string
  ground?: string
  fontSize?: number
  padding?: CSSProperties['padding']
  testId?: string
}

/** A line that says what was made by an AI: above chats, on calls, under letters. */
export function AiDisclosureLine(props: AiDisclosureLineProps) {
  const { text, color = 'var(--text-dim)', ground, fontSize = 11, padding = '3px 8px', testId } = props
  return (
    <div className={styles.line} data-testid={testId}>
      <span
        data-testid="ai-generated-line"
        data-filled={ground ? '' : undefined}
        style={{ fontSize, padding, color, background: ground }}
      >
        <Icon name="auto_awesome" size={fontSize + 1} />
        <span>{text}</span>
      </span>
    </div>
  )
}

interface MicroChatAiDisclosureLineProps extends Pick<AiDisclosureLineProps, 'text' | 'color' | 'ground'> {
  margin?: CSSProperties['margin']
  align?: 'start' | 'center' | 'end'
}

/** The same line in the colors of the phone's messenger. It doesn't react to touches. */
export function MicroChatAiDisclosureLine(props: MicroChatAiDisclosureLineProps) {
  const { text, color = 'var(--phone-secondary-text)', ground = 'var(--phone-tag-background)', margin, align } = props
  return (
    <div
      className={styles.microChat}
      style={{ margin, justifyContent: align ?? 'center' }}
      data-testid="sim-ai-generated-line"
    >
      <AiDisclosureLine
        text={text}
        color={color}
        ground={ground === 'transparent' ? undefined : ground}
        fontSize={10.5}
        padding="3px 8px"
      />
    </div>
  )
}

interface AiDisclosureLabelProps {
  margin?: CSSProperties['margin']
  ground?: string
  color?: string
  outline?: string
}

/** Tells in chats that nobody real is answering. */
export function AiDisclosureLabel(props: AiDisclosureLabelProps) {
  const { margin = '6px 12px', color = 'var(--text-secondary)' } = props
  const { ground = 'var(--raised)', outline = 'var(--outline-faint)' } = props
  return (
    <p
      className={styles.label}
      style={{
        margin,
        color,
        background: ground,
        borderColor: `color-mix(in srgb, ${outline} 80%, transparent)`,
      }}
      data-testid="ai-interaction-disclosure"
    >
      <Icon name="info_outlined" size={13} />
      <span className={styles.words}>内容由人工智能生成 · 当前角色并非真人</span>
    </p>
  )
}
