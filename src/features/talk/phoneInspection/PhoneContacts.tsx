import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { graphemes } from '@/ui/text/graphemes'
import { paletteColor } from './palette'
import styles from './phoneLists.module.css'
import type { PhoneSnapshot, SnapshotChat } from './phoneSnapshot'

const Initial = ({ name, place }: { name: string; place: number }) => (
  <span className={styles.initial} style={{ background: paletteColor(place) }} aria-hidden>
    {graphemes(name.trim())[0] ?? '?'}
  </span>
)

export const ChatList = ({ chats, onOpen }: { chats: readonly SnapshotChat[]; onOpen: (chat: SnapshotChat) => void }) =>
  chats.map((chat, place) => {
    const last = chat.messages.at(-1)
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: a snapshot never changes
      <Tappable key={place} className={styles.row} onTap={() => onOpen(chat)}>
        <Initial name={chat.contactName} place={place} />
        <span className={styles.words}>
          <span className={styles.line}>
            <b>{chat.contactName}</b>
            <small>{last?.time}</small>
          </span>
          <span className={styles.line}>
            <span className={styles.note}>{last?.text}</span>
            {chat.unread > 0 && <i className={styles.unread}>{chat.unread}</i>}
          </span>
        </span>
      </Tappable>
    )
  })

export const ChatThread = ({ chat }: { chat: SnapshotChat }) =>
  chat.messages.map(({ isOwn, text, time }, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a snapshot never changes
    <div key={place} className={styles.message} data-own={isOwn ? '' : undefined}>
      <p>{text}</p>
      <small>{time}</small>
    </div>
  ))

const DIRECTION_ICONS = { missed: 'call_missed', outgoing: 'call_made', incoming: 'call_received' } as const

export const CallList = ({ calls }: { calls: PhoneSnapshot['calls'] }) =>
  calls.map(({ direction, contactName, relation, time, duration }, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a snapshot never changes
    <div key={place} className={styles.row} data-missed={direction === 'missed' ? '' : undefined}>
      <Initial name={contactName} place={place} />
      <span className={styles.words}>
        <b>{contactName}</b>
        <span className={`${styles.note} ${styles.direction}`}>
          <Icon name={DIRECTION_ICONS[direction]} size={14} />
          {relation} · {time}
        </span>
      </span>
      <small>{duration}</small>
    </div>
  ))
