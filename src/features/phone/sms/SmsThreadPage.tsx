/*
 * Shows one conversation or the form for a new message, all driven by the thread from
 * `createSmsThread`. Its `party` gives the header and the recipient field, `messages` the rows and
 * `input` the text being written; the send button calls `thread.send`, and the holders bring the
 * outcome back to the screen. Loading is followed through `served`, apart from `messages`, so that
 * a known and a new conversation can treat waiting and failure differently.
 */
import { useRef } from 'react'
import { useFreshlyLoaded, useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { DesktopBackButton } from '@/features/phone/desktop'
import { phoneFormatters } from '@/shared/phoneCodes'
import { PhoneAvatar } from '@/shared/phoneContacts'
import { TalkInput } from '@/shared/talk/TalkInput'
import { TalkList, type TalkListHandle } from '@/shared/talk/TalkList'
import { useTalkView } from '@/shared/talk/talkStore'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { ActionButton } from '@/ui/buttons'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { UnloadedView } from '@/ui/UnloadedView'
import { RecipientList } from './RecipientList'
import { SmsBubble } from './SmsBubble'
import { AI_NOTICE } from './SmsListPage'
import styles from './SmsThreadPage.module.css'
import { createSmsThread, type SmsThread, type SmsThreadProps } from './smsThread'

/**
 * A conversation by text messages. Without a conversation id, it is a new message whose recipient the user chooses
 * here.
 */
export default function SmsThreadPage(props: SmsThreadProps) {
  const thread = usePageHolder((page) => createSmsThread(page, props))
  const { conversationId, displayName, phoneNumber, avatarUrl } = useHolder(thread.party)
  const isSending = useHolder(thread.sending)
  // Both refs are filled by the children and handed to `useTalkView`. `list` is null while
  // `Messages` shows the recipients instead of a `TalkList`.
  const input = useRef<TextField>(null)
  const list = useRef<TalkListHandle>(null)
  useTalkView(thread, input, list)
  // The header and the recipient field follow the id in `party`, the body the one in `props`. If a
  // new message gets an id, the field goes away but `NewConversation` stays mounted, so what was
  // sent remains on screen while the rest is loading.
  return (
    <div className={styles.page} data-testid="sms-thread">
      <header className={styles.bar}>
        <DesktopBackButton to="短信" />
        <div className={styles.party}>
          {conversationId && <PhoneAvatar name={displayName} avatarUrl={avatarUrl} radius={17} />}
          <div>
            <h1>{displayName || '新短信'}</h1>
            {conversationId && <p>{phoneNumber}</p>}
          </div>
        </div>
      </header>
      <MicroChatAiDisclosureLine text={AI_NOTICE} margin="6px 0" />
      {!conversationId && <Recipient thread={thread} />}
      <main className={styles.body}>
        {props.conversationId ? (
          <Conversation thread={thread} list={list} />
        ) : (
          <NewConversation thread={thread} list={list} />
        )}
      </main>
      <TalkInput
        ref={input}
        text={thread.input}
        hint="短信"
        label="短信"
        maxLength={500}
        className={styles.composer}
        fieldClassName={styles.field}
      >
        <ActionButton
          label="发送短信"
          title="发送短信"
          className={styles.send}
          busy={isSending}
          onTap={() => void thread.send()}
        >
          <Icon name="arrow_upward" size={22} />
        </ActionButton>
      </TalkInput>
    </div>
  )
}

/** The recipient of a new message. It can't be changed any more once the message is being sent. */
function Recipient({ thread }: { thread: SmsThread }) {
  const { phoneNumber } = useHolder(thread.party)
  const isSending = useHolder(thread.sending)
  // One message is enough to lock the number: with another number, the messages shown would appear
  // under the wrong recipient.
  const isAddressed = useHolder(thread.messages).length > 0
  return (
    <label className={styles.recipient} htmlFor="sms-recipient">
      收件人：
      <TextInput
        value={phoneNumber}
        onChange={(number) => thread.address(number)}
        hint="手机号"
        type="tel"
        id="sms-recipient"
        maxLength={11}
        formatters={phoneFormatters}
        disabled={isSending || isAddressed}
      />
    </label>
  )
}

interface MessagesProps {
  thread: SmsThread
  list: React.RefObject<TalkListHandle | null>
}

/** A known conversation. It is shown when its messages are loaded. */
function Conversation(props: MessagesProps) {
  const { served } = props.thread
  // `value` is missing both while loading and after a failure; `UnloadedView` gets the holder for
  // either case.
  const { value } = useFreshlyLoaded(served)
  if (value) return <Messages {...props} />
  return <UnloadedView holder={served} failedText="短信记录加载失败" icon="sms_failed" />
}

/** A new conversation. A message that was just sent stays visible while older ones with this number are loading. */
function NewConversation(props: MessagesProps) {
  const { served } = props.thread
  // The banner is hidden during a retry, even if `error` is still set from the last attempt.
  const { loading, error } = useHolder(served.state)
  return (
    <>
      {Boolean(error) && !loading && <RefreshFailedBanner onRetry={() => void served.refresh()} />}
      <Messages {...props} />
    </>
  )
}

function Messages({ thread, list }: MessagesProps) {
  const messages = useHolder(thread.messages)
  // A known conversation gets here too if it was loaded without messages.
  if (messages.length === 0) return <RecipientList thread={thread} />
  return (
    <TalkList ref={list} rows={messages} label="短信" fromTop className={styles.messages} area={closeKeyboardOnDrag}>
      {(message, before) => <SmsBubble message={message} before={before} />}
    </TalkList>
  )
}
