/*
 * Renders one entry of the chat: an optional time tip, then either a centred line, a poke or a
 * spoken message with picture, name, bubble and delivery status. `MessageRow` handles the tip,
 * `TimelessRow` chooses the kind, and `PokeRow` and `SpokenRow` share their selection and touch
 * handling through `useRowTouch`. The rows read shared state such as the selection and the voice
 * playback themselves, so the list doesn't have to pass it down. The menu and the opening of a
 * message are reached through `withExtras`.
 */
import { memo } from 'react'
import { useHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import type { BubbleSkin } from '@/shared/chatBubble/bubblePalette'
import { UNKNOWN_HEADER } from '@/shared/microChat/header/conversationHeader'
import type { MicroChatMessage } from '@/shared/microChat/records/message'
import {
  deliveryStatusLabel,
  hasFailed,
  isBlockedByAgent,
  isSelectable,
  isTimeLine,
} from '@/shared/microChat/records/messageKinds'
import { useMessageTouch } from '@/shared/talk/selection'
import { showToast } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { BLOCKED_NOTICE, type MicroChat } from '../microChat'
import { AgentFace } from './AgentFace'
import type { BubbleProps } from './bubbles/bubble'
import { VoiceBubble } from './bubbles/VoiceBubble'
import { ChatAvatar } from './ChatAvatar'
import { PokeLine, SparkEventLine, SystemLine, TimeTipLine } from './chatLines'
import { isNoticeCard, MessageBubble } from './MessageBubble'
import styles from './MessageRow.module.css'
import { withExtras } from './withExtras'

/**
 * What all rows of a chat have in common. Pass the same object until something in it changes, so that the rows aren't
 * rendered again.
 */
export interface ChatLook {
  readonly agentName: string
  /**
   * May be empty. `SpokenRow` then takes the picture stored with the message.
   */
  readonly agentAvatar: string
  readonly userAvatar: string
  /**
   * Without a skin, text and voice bubbles use the messenger's own style.
   */
  readonly skin: BubbleSkin | undefined
}

/**
 * `memo` compares these three by identity, so a changed message has to arrive as a new object, or
 * its row stays as it was.
 */
interface MessageRowProps {
  message: MicroChatMessage
  chat: MicroChat
  look: ChatLook
}

/** `memo`: when a long chat is loaded again, only the rows that have changed are rendered. */
export const MessageRow = memo(function MessageRow(props: MessageRowProps) {
  const { message } = props
  const { timeTip } = message
  // Compares with `undefined`, so even an empty tip takes the path below. There, a message for
  // which `isTimeLine` holds shows nothing but its tip.
  if (timeTip === undefined) return <TimelessRow {...props} />
  return (
    <>
      <TimeTipLine text={timeTip} />
      {!isTimeLine(message) && <TimelessRow {...props} />}
    </>
  )
})

function TimelessRow(props: MessageRowProps) {
  const { message } = props
  // Spark events and pokes are tested before `isSystemLike`. If such a message is system-like too,
  // the other order would turn it into a plain line, and a poke would lose its touch handling.
  if (message.messageType === 'SPARK_EVENT') return <SparkEventLine {...message} />
  if (message.messageType === 'POKE') return <PokeRow {...props} />
  if (message.isSystemLike) return <SystemLine text={message.content} />
  return <SpokenRow {...props} />
}

/**
 * Connects a row to the chat's selection and to the actions for a tap and for a long rest of the
 * finger. Used by pokes and spoken messages; the other lines can't be touched.
 */
function useRowTouch({ message, chat }: MessageRowProps) {
  const { selection } = chat
  // Narrows the shared set to one boolean for this row, so selecting a different message leaves
  // this value unchanged.
  const isChosen = useHolder(selection.ids, (ids) => ids.has(message.id))
  const touch = useMessageTouch({
    selection,
    choose() {
      // Returns before the haptic signal too, so the user doesn't feel a selection that didn't
      // happen.
      if (!isSelectable(message)) return
      selection.toggle(message.id)
      haptic('selection')
    },
    // The handlers don't wait for `withExtras`, which may first have to load the code. `void`
    // marks the promise as deliberately not awaited.
    onRest: () => void withExtras(({ openMessageMenu }) => openMessageMenu(chat, message)),
    onTap: () => void withExtras(({ openMessage }) => openMessage(chat, message)),
  })
  return { isChosen, touch }
}

function PokeRow(props: MessageRowProps) {
  const { isChosen, touch } = useRowTouch(props)
  return (
    <div {...touch}>
      <PokeLine text={props.message.content} isChosen={isChosen} />
    </div>
  )
}

function SpokenRow(props: MessageRowProps) {
  const { message, chat, look } = props
  const { isMine } = message
  // Called for notice cards as well, because hooks can't be conditional. Their bubble just isn't
  // given the `touch` handlers.
  const { isChosen, touch } = useRowTouch(props)
  // old messages are also shown with the current name and picture, which the user may have changed
  const isKnown = look.agentName !== UNKNOWN_HEADER.agentName
  // If the header says "Lin" and the message was stored under "Lily", "Lin" is shown. While the
  // header is still unknown, "Lily" is shown, and without a stored name the placeholder name of
  // the header.
  const name = isKnown ? look.agentName : (message.senderName ?? look.agentName)
  // Cards in the user's own messages speak of the partner as "ta" instead of using the agent's
  // name.
  const bubble = { message, partnerName: isMine ? 'ta' : name, skin: look.skin }
  const status = deliveryStatusLabel(message)
  // Only the user's own messages can count as blocked. A blocked message gets the warning button
  // in addition to its status, while one that merely failed gets only the status marked as bad.
  const isBlocked = isMine && isBlockedByAgent(message)
  return (
    <div className={styles.row} data-mine={isMine ? '' : undefined} data-testid="micro-chat-message">
      {isMine ? (
        <ChatAvatar src={look.userAvatar} name="我" size={40} radius={4} color="#07c160" />
      ) : (
        <AgentFace
          chat={chat}
          src={look.agentAvatar || (message.senderAvatarUrl ?? '')}
          name={name}
          size={40}
          radius={4}
        />
      )}
      <div className={styles.column}>
        {!isMine && <p className={styles.name}>{name}</p>}
        <div
          {...(isNoticeCard(message) ? undefined : touch)}
          className={styles.bubble}
          data-chosen={isChosen ? '' : undefined}
        >
          {message.messageType === 'VOICE' ? <Voice chat={chat} {...bubble} /> : <MessageBubble {...bubble} />}
        </div>
        {status && (
          <small className={styles.status} data-bad={isBlocked || hasFailed(message) ? '' : undefined}>
            {status}
          </small>
        )}
      </div>
      {isBlocked && (
        <button
          type="button"
          className={styles.warning}
          aria-label="你已被对方拉黑，点击查看说明"
          onClick={() => showToast(BLOCKED_NOTICE, { long: true })}
        >
          <Icon name="error" size={20} />
        </button>
      )}
    </div>
  )
}

/** A component of its own, so that only rows with a voice are rendered when the playback changes. */
function Voice({ chat, ...bubble }: BubbleProps & { chat: MicroChat }) {
  // The three values below are each reduced to a boolean for this message. Several voices can be
  // loading at once, since `busy` is a set, but `playing` holds a single id.
  const { id } = bubble.message
  const isRead = useHolder(chat.readVoices, (ids) => ids.has(id))
  const isLoading = useHolder(chat.voice.state, ({ busy }) => busy.has(id))
  const isPlaying = useHolder(chat.voice.state, ({ playing }) => playing === id)
  return <VoiceBubble {...bubble} isRead={isRead} isLoading={isLoading} isPlaying={isPlaying} />
}
