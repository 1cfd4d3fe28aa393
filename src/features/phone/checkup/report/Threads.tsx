/*
 * Lists the conversations of a report and opens one when its row is tapped. Threads turns the
 * payload into ReportThread values, and each ThreadRow shows the last message as a preview. A tap
 * passes the whole thread to the conversation page, so nothing is fetched again.
 */
import { readMapList } from '@/core/fields'
import { type JsonObject, readInt, readText } from '@/core/json'
import { lazyScreen, router } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { UnreadCountBadge } from '@/ui/UnreadCountBadge'
import { LetterAvatar, ReportEmpty, ReportSection, RowCard } from './pieces'
import styles from './Threads.module.css'

const ConversationPage = lazyScreen(() => import('./ConversationPage'))

export interface ReportMessage {
  readonly text: string
  /** True if the agent has written it. */
  readonly isOwn: boolean
  readonly time: string
}

export interface ReportThread {
  readonly name: string
  readonly relation: string
  readonly unread: number
  readonly messages: readonly ReportMessage[]
}

/**
 * The payload can name the same thing in two ways: the text is in `text` or else `content`, and
 * 'self' in either `sender` or `from` marks a message of the agent.
 */
const readMessage = (fields: JsonObject): ReportMessage => ({
  text: readText(fields.text) || readText(fields.content),
  isOwn: readText(fields.sender) === 'self' || readText(fields.from) === 'self',
  time: readText(fields.time),
})

export const readThread = (fields: JsonObject): ReportThread => ({
  name: readText(fields.contactName),
  relation: readText(fields.relation),
  unread: readInt(fields.unread),
  messages: readMapList(fields.messages).map(readMessage),
})

/**
 * The fallback is applied only for display. ReportThread keeps the empty name.
 */
export const nameOfContact = ({ name }: ReportThread): string => name || '未知联系人'

export function Threads({ payload }: { payload: JsonObject }) {
  const threads = readMapList(payload.threads).map(readThread)
  return (
    <ReportSection>
      {threads.length === 0 ? (
        <ReportEmpty text="最近没有会话" />
      ) : (
        <RowCard rows={threads}>{(thread) => <ThreadRow thread={thread} />}</RowCard>
      )}
    </ReportSection>
  )
}

function ThreadRow({ thread }: { thread: ReportThread }) {
  const { name, relation, unread, messages } = thread
  // Messages are expected in the order oldest first. Without any message this is undefined, and
  // the row then has no time, no arrow and no tap action.
  const last = messages.at(-1)
  // The page is pushed without waiting for it, hence `void`.
  const open = () => void router.pushPage(<ConversationPage thread={thread} />, { look: 'phone' })
  return (
    <Tappable className={styles.thread} onTap={last && open}>
      <LetterAvatar name={name} size={46} />
      <span className={styles.words}>
        <span className={styles.line}>
          <span className={styles.who}>
            <strong>{nameOfContact(thread)}</strong>
            {relation && <span className={styles.relation}>{relation}</span>}
          </span>
          <time>{last?.time}</time>
          {last && <Icon name="chevron_right" size={16} color="var(--text-dim)" />}
        </span>
        <span className={styles.line}>
          <span className={styles.preview}>{last?.text}</span>
          <UnreadCountBadge count={unread} />
        </span>
      </span>
    </Tappable>
  )
}
