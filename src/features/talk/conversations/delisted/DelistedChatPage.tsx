/*
 * Shows a chat that can't be continued, with a header, the old messages and a bar that gives the
 * reason. One reader is made with the page and handed to all three parts. They subscribe to its
 * chat holder themselves, so what is loaded later about the agent reaches them without redrawing
 * the whole page.
 */
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { haptic } from '@/platform/phone'
import { delistedAgentName } from '@/shared/delistedChats'
import type { ConversationRef } from '@/shared/records/references'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { IconButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PhoneThemeScope } from '@/ui/look'
import { PageRoom } from '@/ui/PageFrame'
import { RecordList } from '../records/RecordList'
import { DelistedAvatar, DelistedTag } from './DelistedAvatar'
import styles from './DelistedChatPage.module.css'
import { DelistedMessageBubble } from './DelistedMessageBubble'
import { createDelistedReader, delistedErrorText, readOnlyReasonText } from './delistedReader'

type Reader = ReturnType<typeof createDelistedReader>

/** The old messages with an agent that was taken down. They can be read, copied and exported. */
export default function DelistedChatPage({ conversation }: { conversation: ConversationRef }) {
  // The first load starts where the reader is made, so drawing the page again doesn't start it
  // again.
  const reader = usePageHolder(() => {
    const reader = createDelistedReader(conversation)
    reader.open()
    return reader
  })
  // Taken from the page's parameter and not from the loaded chat, so the theme is settled on the
  // first draw.
  const isMicroChat = conversation.kind === 'DEZIV'
  const page = (
    <PageRoom>
      <Header reader={reader} />
      {isMicroChat && <MicroChatAiDisclosureLine text="内容由人工智能生成 · 角色并非真人" margin="4px 0" />}
      <Messages reader={reader} />
      <ReadOnlyBar reader={reader} />
    </PageRoom>
  )
  return isMicroChat ? <PhoneThemeScope>{page}</PhoneThemeScope> : page
}

/**
 * Until the agent has been looked up, a chat without a name gets a neutral title. After that,
 * `delistedAgentName` decides what to show.
 */
function Header({ reader }: { reader: Reader }) {
  const chat = useHolder(reader.chat)
  const exportChat = () => {
    haptic()
    // `isUnknown` belongs to the reader's state alone, so it is taken off before the chat becomes
    // the export page's parameter. The current chat is sent, with a name that was loaded
    // meanwhile.
    const { isUnknown, ...conversation } = chat
    void router.push('/chatExport', conversation)
  }
  return (
    <header className={styles.header}>
      <IconButton
        icon="arrow_back_ios_new"
        size={20}
        label="返回"
        testId="delisted-chat-back"
        onTap={() => void router.back()}
      />
      <DelistedAvatar avatarUrl={chat.avatarUrl} name={chat.name} size={36} />
      <h1 className={styles.title}>{chat.isUnknown && !chat.name ? '聊天记录' : delistedAgentName(chat)}</h1>
      <DelistedTag />
      <Tappable className={styles.export} testId="delisted-chat-export" onTap={exportChat}>
        <Icon name="download" size={18} />
        <span className={styles.exportLabel}>导出聊天记录</span>
      </Tappable>
    </header>
  )
}

/**
 * The speaker is worked out here and passed as a string. The bubble is memoized and has no link to
 * the chat holder, so a new string is what makes it draw a changed name.
 */
function Messages({ reader }: { reader: Reader }) {
  // draws the messages again when the agent's name has been loaded
  useHolder(reader.chat)
  return (
    <RecordList
      list={reader.messages}
      empty="暂无聊天记录"
      failure={delistedErrorText}
      end={<span data-testid="delisted-chat-top-notice">聊天记录仍为你保留，可随时导出备份</span>}
      testId="delisted-chat"
    >
      {(message) => <DelistedMessageBubble key={message.id} message={message} speaker={reader.speakerOf(message)} />}
    </RecordList>
  )
}

/**
 * Picks out the reason alone, the one part of the chat this bar depends on.
 */
const ReadOnlyBar = ({ reader }: { reader: Reader }) => (
  <footer className={styles.bar} data-testid="delisted-chat-readonly-bar">
    <Icon name="lock_outlined" size={15} />
    <p>{readOnlyReasonText(useHolder(reader.chat, ({ reason }) => reason))}</p>
  </footer>
)
