/*
 * Shows an outgoing call while it is being dialled and lets the user hang up. The page holds no
 * call logic: `createOutgoingCall` starts ringing and dialling as soon as it is created, and the
 * page renders the state it publishes. Both the back guard and the button end the call through the
 * same `hangUp`.
 */
import { useHolder } from '@/core/holders'
import { useBackGuard, usePageHolder } from '@/core/router'
import { AiDisclosureLine } from '@/ui/aiMarks'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { graphemes } from '@/ui/text/graphemes'
import styles from './OutgoingCallPage.module.css'
import { createOutgoingCall } from './outgoingCall'

interface OutgoingCallPageProps {
  phoneNumber: string
  /**
   * Shown during the whole ringing, as the state gets its `contact` only once the line is ready.
   */
  displayName?: string
  avatarUrl?: string
}

export default function OutgoingCallPage({ phoneNumber, displayName, avatarUrl }: OutgoingCallPageProps) {
  const call = usePageHolder((page) => createOutgoingCall(page, phoneNumber))
  const { status, text, contact } = useHolder(call.state)
  // `||` also skips names that are empty or only spaces: with a contact named ' ' and no
  // `displayName`, the number becomes the heading and isn't repeated below it.
  const name = contact?.name.trim() || displayName?.trim() || phoneNumber
  const isUnavailable = status === 'unavailable'
  // `hangUp` ends the line and closes the page itself; once the call is over, it does nothing.
  useBackGuard(() => {
    call.hangUp()
    return false
  })
  return (
    <main className={styles.page} data-testid="outgoing-call">
      <h1>{name}</h1>
      {name !== phoneNumber && <p className={styles.number}>{phoneNumber}</p>}
      <p
        key={text}
        className={styles.status}
        role="status"
        data-failed={status === 'failed' || isUnavailable ? '' : undefined}
      >
        {text}
      </p>
      {!isUnavailable && (
        <AiDisclosureLine
          text="对方是 AI · 内容由人工智能生成"
          ground="rgb(255 255 255 / 8%)"
          testId="ai-call-disclosure"
        />
      )}
      <span className={styles.avatar} data-unavailable={isUnavailable ? '' : undefined}>
        {isUnavailable ? (
          <Icon name="phone_disabled" size={54} />
        ) : (
          <CachedImageView
            src={contact?.avatarUrl?.trim() || avatarUrl?.trim() || ''}
            width="100%"
            height="100%"
            placeholder={<NameGlyph name={name} />}
            errorView={<NameGlyph name={name} />}
          />
        )}
      </span>
      <Tappable className={styles.hangUp} label="挂断电话" testId="hang-up" onTap={call.hangUp}>
        <i>
          <Icon name="call_end" size={34} />
        </i>
        挂断
      </Tappable>
    </main>
  )
}

/**
 * A name of digits only, such as '10086', gets the person icon. Otherwise the first grapheme is
 * shown, which keeps a combined emoji whole, or '?' if there is none.
 */
const NameGlyph = ({ name }: { name: string }) => (
  <span className={styles.glyph}>
    {/^\d+$/.test(name) ? <Icon name="person" size={58} /> : (graphemes(name)[0] ?? '?')}
  </span>
)
