import type { ReactNode } from 'react'
import { ChatHtmlView, screenHeight } from '@/features/talk/companion'
import type { BubbleSkin } from '@/shared/chatBubble/bubblePalette'
import { ChatBubble } from '@/shared/chatBubble/ChatBubble'
import { type DisplayRuleSet, NO_RULES, useDisplayText } from '@/shared/displayRules'
import { closeOpenHtml, type HtmlSegment, MessageText, readCardText, splitHtmlSegments } from '@/shared/messageText'
import type { ArgbColor } from '@/ui/form/color'
import { Icon } from '@/ui/Icon'
import type { ChatMessage } from '../records/message'
import styles from './MessageBody.module.css'

/** How messages look, as set by the user and by the agent's author. */
export interface MessageLook {
  readonly agentBubbleColor: ArgbColor
  readonly userBubbleColor: ArgbColor
  /** The setting "对话文本特殊样式": actions in brackets are shown as labels. */
  readonly specialTextStyle: boolean
  readonly skin?: BubbleSkin
  readonly displayRules?: DisplayRuleSet
  /** Whether the agent's HTML cards may run scripts. */
  readonly allowScript?: boolean
}

export const CARD_TEXT_COLOR = 0xfff5f2fa
/** Cards that need a larger share of the screen's height are collapsed. */
const CARD_HEIGHT = 0.85

interface MessageBodyProps {
  message: ChatMessage
  look: MessageLook
  /** Shown below the text. */
  footer?: ReactNode
}

/** A message in its bubble, with notes about its state. HTML cards are shown without a bubble. */
export function MessageBody({ message, look, footer }: MessageBodyProps) {
  const { content, role, hasReset, incomplete, typing } = message
  const isAi = role === 'ai'
  const text = useDisplayText(look.displayRules ?? NO_RULES, content, !isAi)
  const segments = !hasReset ? splitHtmlSegments(typing ? closeOpenHtml(text) : text) : []
  const notes = (
    <>
      {incomplete && (
        <p className={styles.incomplete}>
          <Icon name="error_outline" size={14} />
          未完成 · 未保存 · 未扣费
        </p>
      )}
      {hasReset && (
        <p className={styles.resetMark}>
          <Icon name="restart_alt" size={13} />
          已重置，不计入上下文
        </p>
      )}
    </>
  )
  const wrapInBubble = (column: ReactNode) => (
    <ChatBubble
      skin={look.skin}
      mine={!isAi}
      readable
      bubbleColor={isAi ? look.agentBubbleColor : look.userBubbleColor}
      textColor={isAi ? 0xfff5f2fa : 0xffffffff}
      maxWidth="72cqw"
      padding="11px 14px"
    >
      {column}
    </ChatBubble>
  )

  if (segments.some(({ isHtml }) => isHtml)) {
    const drawSegment = (segment: HtmlSegment, place: number) => {
      const key = `${place}`
      if (segment.isHtml)
        return (
          <ChatHtmlView
            key={key}
            html={segment.text}
            textColor={CARD_TEXT_COLOR}
            scriptsAllowed={look.allowScript ?? false}
            growing={typing}
            collapsedMaxHeight={screenHeight() * CARD_HEIGHT}
          />
        )
      return (
        <div key={key} className={styles.words} data-mine={isAi ? undefined : ''}>
          {wrapInBubble(<MessageText text={segment.text.trim()} actionTags={look.specialTextStyle} />)}
        </div>
      )
    }
    return (
      <div className={styles.free}>
        {notes}
        {segments.map(drawSegment)}
        {footer}
      </div>
    )
  }
  const column = (
    <>
      {notes}
      <MessageText text={hasReset ? readCardText(text) : text} actionTags={look.specialTextStyle} isReset={hasReset} />
      {footer}
    </>
  )
  return hasReset ? <div className={styles.resetFrame}>{column}</div> : wrapInBubble(column)
}
