/*
 * Lists the text conversations and filters them by what the user types. `createSmsList` holds the
 * loaded list, while the query is kept in the page and applied to that list on each render.
 * Opening a row or a new message pushes the thread page, and when that closes the list is loaded
 * again.
 */
import { useState } from 'react'
import { useLoaded } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { DesktopBackButton } from '@/features/phone/desktop'
import { PhoneAvatar, phoneTimeLabel } from '@/shared/phoneContacts'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { IconButton, SecondaryButton } from '@/ui/buttons'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { UnloadedView } from '@/ui/UnloadedView'
import { findConversations, type SmsConversation } from './records'
import styles from './SmsListPage.module.css'
import { createSmsList, LIST_FAILED } from './smsList'

/**
 * Exported because the thread page shows the same notice.
 */
export const AI_NOTICE = '内容由人工智能生成 · 角色并非真人'

/** The user's text messages, a row for each agent. */
export default function SmsListPage() {
  const sms = usePageHolder(createSmsList)
  const { value } = useLoaded(sms.list)
  const [query, setQuery] = useState('')

  // Without a conversation the id is empty, which makes the thread page start a new message. Name
  // and number are then empty text too, while the picture is `undefined`.
  async function open(conversation?: SmsConversation) {
    await router.push('/simPhoneSmsThread', {
      conversation_id: conversation?.id ?? '',
      display_name: conversation?.name ?? '',
      phone_number: conversation?.phoneNumber ?? '',
      avatar_url: conversation?.avatarUrl,
    })
    // `push` resolves when the thread page has closed. Messages sent there may have changed a
    // row's last message or added a row.
    await sms.refresh()
  }
  const draw = () => {
    if (!value) return <UnloadedView holder={sms.list} failedText={LIST_FAILED} icon="sms_failed" />
    const found = findConversations(value, query)
    // The `ScrollArea` surrounds the empty state too, so the list can be reloaded when it has no
    // rows. A query of blanks alone doesn't count as searching.
    return (
      <ScrollArea onRefresh={sms.refresh}>
        {found.length > 0 ? (
          <ul className={styles.list}>
            {found.map((conversation) => (
              <li key={conversation.id}>
                <SmsConversationRow conversation={conversation} onTap={() => void open(conversation)} />
              </li>
            ))}
          </ul>
        ) : (
          <SmsEmptyState isSearching={query.trim() !== ''} onNew={() => void open()} />
        )}
      </ScrollArea>
    )
  }
  return (
    <div className={styles.page} data-testid="sms-list">
      <header className={styles.bar}>
        <DesktopBackButton />
        <IconButton icon="drive_file_rename_outline" label="新建短信" onTap={() => void open()} />
      </header>
      <h1 className={styles.title}>短信</h1>
      <div className={styles.search}>
        <Icon name="search" size={20} />
        <TextInput
          value={query}
          onChange={setQuery}
          hint="搜索短信"
          label="搜索短信"
          wholeWords
          enterKeyHint="search"
          className={styles.field}
        />
        {query !== '' && <IconButton icon="cancel" label="清除搜索" size={18} onTap={() => setQuery('')} />}
      </div>
      <MicroChatAiDisclosureLine text={AI_NOTICE} margin="6px 0" />
      <main className={styles.body}>{draw()}</main>
    </div>
  )
}

/**
 * A conversation without a name shows its number instead. The time is worded as in the call log:
 * the clock time for today, 昨天 for the day before, otherwise a date.
 */
function SmsConversationRow({ conversation, onTap }: { conversation: SmsConversation; onTap: () => void }) {
  const { name, phoneNumber, avatarUrl, lastMessage, lastMessageTime } = conversation
  return (
    <button type="button" className={styles.row} data-testid={`sms-${phoneNumber}`} onClick={onTap}>
      <PhoneAvatar name={name} avatarUrl={avatarUrl} radius={27} />
      <span className={styles.words}>
        <strong>{name || phoneNumber}</strong>
        <span>{lastMessage}</span>
      </span>
      <span className={styles.end}>
        {phoneTimeLabel(lastMessageTime)}
        <Icon name="chevron_right" size={18} />
      </span>
    </button>
  )
}

/**
 * The button for a new message belongs to an empty list; a search without a match only gets its
 * heading.
 */
const SmsEmptyState = ({ isSearching, onNew }: { isSearching: boolean; onNew: () => void }) => (
  <section className={styles.empty}>
    <Icon name="forum_outlined" size={58} />
    <h2>{isSearching ? '没有匹配的短信' : '暂无短信'}</h2>
    {!isSearching && (
      <SecondaryButton label="新建短信" icon="drive_file_rename_outline" height={40} expand={false} onTap={onNew} />
    )}
  </section>
)
