/*
 * Lets the user read an archived conversation before deciding whether to restore it. A paged list
 * fetches the messages by cursor and each one is drawn as a bubble. Nothing is restored here: the
 * footer button only closes the page with `true`, and the page that opened this one has to act on
 * that result.
 */
import { pagedHolder } from '@/core/pagedHolder'
import { usePage, usePageHolder } from '@/core/router'
import { RecordList } from '@/features/talk/conversations'
import { PrimaryButton } from '@/ui/buttons'
import { PageFrame } from '@/ui/PageFrame'
import { ArchivedMessageBubble } from './ArchivedMessageBubble'
import styles from './ArchiveMessagesPage.module.css'
import { fetchArchivedMessages } from './api'
import { type ArchivedMessage, archiveName, type ChatArchive } from './archive'

interface ArchiveMessagesPageProps {
  archive: ChatArchive
  agentName: string
}

/** Shows the messages of an archived conversation. Closes with `true` if the user wants to continue it. */
export function ArchiveMessagesPage({ archive, agentName }: ArchiveMessagesPageProps) {
  const page = usePage()
  const messages = usePageHolder(() => {
    const list = pagedHolder<ArchivedMessage>({
      // The page number and the query are ignored, because the service continues from the cursor,
      // which describes the oldest message of the page before.
      load: (_page, _query, cursor) => fetchArchivedMessages(archive.id, cursor),
      keyOf: ({ id }) => id,
    })
    // Starts the first load without waiting for it, so the list can be returned and drawn at once.
    void list.refresh()
    return list
  })
  return (
    <PageFrame
      title={archiveName(archive)}
      fixed
      footer={
        <div className={styles.footer}>
          <PrimaryButton label="读取这个存档" testId="sim-archive-view-load" onTap={() => page.close(true)} />
        </div>
      }
    >
      <RecordList list={messages} empty="这个存档没有消息" failure="存档消息加载失败" end="" testId="sim-archive-view">
        {(message) => <ArchivedMessageBubble key={message.id} message={message} agentName={agentName} />}
      </RecordList>
    </PageFrame>
  )
}
