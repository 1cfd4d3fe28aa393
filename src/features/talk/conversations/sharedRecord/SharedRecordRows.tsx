/*
 * Chooses the form of one shared message by its sender and type. Narration and nudges return early
 * as plain rows without an avatar. What remains gets an avatar, a name and either a store card or
 * a bubble, where only text from others goes through `ActionText`.
 */
import { ActionText } from '@/shared/messageText'
import { type SharedMessage, UNNAMED_SENDER } from '@/shared/records/sharedMessage'
import { StoreCard } from '@/shared/sharedRecord/StoreCard'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { graphemes } from '@/ui/text/graphemes'
import styles from './SharedRecordRows.module.css'

interface SharedRecordRowProps {
  message: SharedMessage
  /** Used for messages without the name of their sender. */
  agentName: string
  agentAvatarUrl: string
}

/**
 * Makes the comparisons below independent of case and outer spaces, so ` user ` counts as `USER`.
 */
const codeOf = (text: string) => text.trim().toUpperCase()

/** A shared message as it looked in the chat: a bubble, narration, a nudge, or a gift or payment request. */
export function SharedRecordRow({ message, agentName, agentAvatarUrl }: SharedRecordRowProps) {
  const [sender, type] = [codeOf(message.senderType), codeOf(message.messageType)]
  // Blank content becomes `消息`, so no bubble is empty. The store card is given the original
  // content instead, not this replacement.
  const text = message.content.trim() ? message.content : '消息'
  if (sender === 'NARRATOR' || type === 'NARRATOR') return <SharedRecordNarratorRow text={text} />
  if (type === 'POKE') return <SharedRecordPokeRow text={text} />

  const isUser = sender === 'USER'
  const sentAs = message.senderName.trim()
  // A real sender name wins, then `我` for the user, then the agent's name. A user's message sent
  // as `小雨` is headed `小雨 · 我`, one without a name just `我`.
  const name = sentAs && sentAs !== UNNAMED_SENDER ? sentAs : isUser ? '我' : agentName
  // The user's side gets no fallback picture, since the agent's avatar would be wrong there. An
  // empty address is passed on together with the letter.
  const avatarUrl = message.senderAvatarUrl.trim() || (isUser ? '' : agentAvatarUrl)
  return (
    <article className={styles.row} data-mine={isUser ? '' : undefined}>
      <ChatAvatar avatarUrl={avatarUrl} name={name} />
      <div className={styles.column}>
        <p className={styles.name}>{isUser && name !== '我' ? `${name} · 我` : name}</p>
        {type === 'STORE_PAYMENT_REQUEST' || type === 'STORE_GIFT' ? (
          <StoreCard content={message.content} isPaymentRequest={type === 'STORE_PAYMENT_REQUEST'} />
        ) : (
          <div className={styles.bubble}>
            {isUser ? (
              <p>{text}</p>
            ) : (
              <ActionText
                text={text}
                actionColor="var(--accent-light)"
                actionBackground="color-mix(in srgb, var(--accent) 10%, transparent)"
              />
            )}
          </div>
        )}
      </div>
    </article>
  )
}

const SharedRecordNarratorRow = ({ text }: { text: string }) => (
  <article className={styles.narrator}>
    <p className={styles.narratorHead}>
      <Icon name="auto_stories" size={14} />
      旁白
    </p>
    <ActionText text={text} actionColor="var(--accent-light)" align="center" />
  </article>
)

const SharedRecordPokeRow = ({ text }: { text: string }) => (
  <p className={styles.poke} data-testid="shared-poke-record">
    <Icon name="waves" size={15} color="var(--accent)" />
    {text}
  </p>
)

function ChatAvatar({ avatarUrl, name }: { avatarUrl: string; name: string }) {
  // Takes the first grapheme, not the first code unit, so a name that starts with an emoji isn't
  // cut in half. An empty name gives `角`. The same element serves while loading and after an
  // error.
  const letter = <span className={styles.letter}>{graphemes(name)[0] ?? '角'}</span>
  return (
    <CachedImageView
      src={avatarUrl}
      variant="thumb"
      width={34}
      height={34}
      className={styles.avatar}
      placeholder={letter}
      errorView={letter}
    />
  )
}
