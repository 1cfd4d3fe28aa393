/*
 * Draws the slim rows of a chat that aren't bubbles, such as times, notes, sparks and the sign
 * that the agent is writing. The components hold no state: they show what their props give them,
 * and tell the stylesheet about variants through data attributes and the custom property `--tone`.
 */
import type { CSSProperties } from 'react'
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { WritingDots } from '@/shared/microChat/WritingDots'
import { ChatSparkFlamePainter } from '@/ui/decorations/badges'
import { Icon } from '@/ui/Icon'
import type { MicroChat } from '../microChat'
import { AgentFace } from './AgentFace'
import styles from './chatLines.module.css'

/** Lines between the messages of a chat. */

export const TimeTipLine = ({ text }: { text: string }) => <p className={styles.time}>{text}</p>

export const SystemLine = ({ text }: { text: string }) => <p className={styles.system}>{text}</p>

/**
 * The flame is painted with both colors; `--tone` and the icon of a spark that went out use only
 * the first. Other events get the orange pair below.
 */
const SPARK_TONES: Readonly<Record<string, readonly [string, string]>> = {
  EXTINGUISHED: ['#777481', '#514f5a'],
  LEVEL_UP: ['#64c9ff', '#a985ff'],
}

/** Tells that the spark of this chat has grown or gone out. */
export function SparkEventLine({ content, spark }: MicroChatMessage) {
  const kind = spark?.eventType ?? ''
  const tones = SPARK_TONES[kind] ?? ['#ffa85c', '#ff6f91']
  // A level-up is large even if its level is missing. Otherwise level 1 gives size 16, and level 2
  // gives 17.
  const isLarge = kind === 'LEVEL_UP' || (spark?.level ?? 0) >= 2
  return (
    <div
      className={styles.spark}
      data-out={kind === 'EXTINGUISHED' ? '' : undefined}
      style={{ '--tone': tones[0] } as CSSProperties}
    >
      {kind === 'EXTINGUISHED' ? (
        <Icon name="ac_unit" size={isLarge ? 17 : 16} color={tones[0]} />
      ) : (
        <ChatSparkFlamePainter colors={tones} size={isLarge ? 17 : 16} />
      )}
      {content}
    </div>
  )
}

/**
 * `undefined` makes React omit the attribute, so its mere presence marks the chosen line.
 */
export const PokeLine = ({ text, isChosen }: { text: string; isChosen: boolean }) => (
  <div className={styles.poke} data-chosen={isChosen ? '' : undefined} data-testid="sim-qq-poke-tip">
    <span className={styles.hand}>
      <Icon name="touch_app" size={14} />
    </span>
    {text || '戳了戳对方'}
  </div>
)

/** Shown while the agent is writing. */
export const TypingIndicatorRow = ({ chat, name, avatarUrl }: { chat: MicroChat; name: string; avatarUrl: string }) => (
  <div className={styles.typing} role="status" aria-label={`${name}正在输入`}>
    <AgentFace chat={chat} src={avatarUrl} name={name} size={40} radius={4} />
    <span className={styles.dots}>
      <WritingDots />
    </span>
  </div>
)
