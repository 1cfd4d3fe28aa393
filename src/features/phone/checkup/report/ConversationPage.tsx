/*
 * Shows one thread of a messages report as a chat that can only be read. The agent's own messages
 * are marked for the style sheet and get the avatar "我", and the others get one made from the
 * contact's name. The buttons and the input are mere decoration without handlers.
 */
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import styles from './ConversationPage.module.css'
import { LetterAvatar, ReportSection } from './pieces'
import { nameOfContact, type ReportMessage, type ReportThread } from './Threads'

const Bubble = ({ message: { text, isOwn }, name }: { message: ReportMessage; name: string }) => (
  <li className={styles.message} data-own={isOwn || undefined}>
    <LetterAvatar name={isOwn ? '我' : name} size={38} />
    <p className={styles.bubble}>{text}</p>
  </li>
)

/** Only looks like an input. Nothing can be written here. */
const InertInput = () => (
  <div className={styles.input} aria-hidden="true">
    <Icon name="keyboard_voice" size={26} />
    <span className={styles.field} />
    <Icon name="mood" size={26} />
    <Icon name="add_circle_outline" size={26} />
  </div>
)

/** A conversation of the agent with somebody else. */
export default function ConversationPage({ thread }: { thread: ReportThread }) {
  const { name, relation, messages } = thread
  // A span and not a button, since there is no menu behind it.
  const more = (
    <span className={styles.more}>
      <Icon name="more_horiz" />
    </span>
  )
  // Messages without text are skipped inside map and not filtered out before, so the keys remain
  // the positions in the thread: with an empty second message, the keys are 0 and 2.
  return (
    <PageFrame title={nameOfContact(thread)} subtitle={relation} actions={more} footer={<InertInput />}>
      <div className={styles.talk}>
        <ReportSection>
          <ul className={styles.messages}>
            {messages.map((message, index) =>
              // biome-ignore lint/suspicious/noArrayIndexKey: a report never changes, and its rows have no ids
              message.text ? <Bubble key={index} message={message} name={name} /> : null,
            )}
          </ul>
        </ReportSection>
      </div>
    </PageFrame>
  )
}
