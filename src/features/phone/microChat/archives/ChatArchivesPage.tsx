/*
 * Shows the archives of one agent's conversation and starts the actions on them. The state and the
 * requests live in the object from createChatArchives, which is handed down to the list and its
 * rows, so they all see the same archives. A row opens its messages when tapped, or a menu with
 * its other button, and both ways end in a method of that object.
 */
import { apiErrorTextOr } from '@/core/api'
import { useHolder, useLoaded } from '@/core/holders'
import { router, type ScreenProps, usePageHolder } from '@/core/router'
import { ActionButton, IconButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { showActionSheet } from '@/ui/sheets'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import { formatWrittenTime } from '@/ui/text/times'
import { ArchiveMessagesPage } from './ArchiveMessagesPage'
import { archiveName, type ChatArchive } from './archive'
import { archiveQuestions } from './archiveQuestions'
import styles from './ChatArchivesPage.module.css'
import { type ChatArchives, createChatArchives } from './chatArchives'

/** Archives the conversation with an agent, and restores earlier ones. */
export default function ChatArchivesPage({ agentId, agentName }: ScreenProps<'/dezIVChatArchive'>) {
  // The object is bound to this page, because restoring an archive closes the page with `true`,
  // and so does going back after a new conversation was started.
  const chat = usePageHolder((page) => createChatArchives(page, agentId, archiveQuestions))
  const busy = useHolder(chat.busy)
  // True if a list was loaded before but the latest refresh has failed. The old rows then stay
  // visible below the banner. While a retry is running `loading` is set, so the banner disappears
  // until the result is known.
  const isOutdated = useHolder(chat.archives.state, ({ value, loading, error }) => value && !loading && Boolean(error))
  return (
    <PageFrame title="聊天存档" onRefresh={chat.archives.refresh} testId="chat-archives">
      {isOutdated && <RefreshFailedBanner onRetry={() => void chat.archives.refresh()} />}
      <div className={styles.body}>
        <p className={styles.note}>
          把现在的对话存起来，开始一段新的；想回去时读档。每个存档有自己的聊天记录和记忆，读档前现在的对话会自动存一份。
        </p>
        <ActionButton
          label="存档当前对话，开始新对话"
          className={styles.save}
          busy={busy}
          testId="sim-archive-save"
          onTap={() => void chat.saveCurrent()}
        >
          <Icon name="archive_outlined" size={20} />
          存档当前对话，开始新对话
        </ActionButton>
        <Archives chat={chat} agentName={agentName} />
      </div>
    </PageFrame>
  )
}

function Archives({ chat, agentName }: { chat: ChatArchives; agentName: string }) {
  const { value: archives = [], loading, error } = useLoaded(chat.archives)
  // Rows come before the checks of `loading` and `error`, so a refresh or its failure doesn't
  // replace a list that the user is already looking at.
  if (archives.length > 0)
    return (
      <ul className={styles.list}>
        {archives.map((archive) => (
          <li key={archive.id}>
            <ArchiveRow archive={archive} chat={chat} agentName={agentName} />
          </li>
        ))}
      </ul>
    )
  if (loading) return <LoadingView />
  if (error)
    return (
      <LoadErrorView
        message={apiErrorTextOr(error, '存档加载失败')}
        retryLabel="重试"
        onRetry={() => void chat.archives.refresh()}
      />
    )
  // Reached only without rows, without a running load and without an error, so the user isn't told
  // that there are no archives before the service has answered.
  return <EmptyStateView icon="inventory_2_outlined" title="还没有存档" />
}

interface ArchiveRowProps {
  archive: ChatArchive
  chat: ChatArchives
  agentName: string
}

function ArchiveRow({ archive, chat, agentName }: ArchiveRowProps) {
  const { id, messageCount, createdAt } = archive
  const read = async () => {
    // The result is `true` if the user tapped the button below the messages. The archive isn't
    // restored yet at that point, since `chat.load` first asks for confirmation.
    const wantsIt = await router.pushPage<boolean>(<ArchiveMessagesPage archive={archive} agentName={agentName} />, {
      look: 'phone',
    })
    if (wantsIt) await chat.load(archive)
  }
  const offer = async () => {
    const action = await showActionSheet<'load' | 'rename' | 'remove'>({
      title: archiveName(archive),
      actions: [
        { label: '读档', value: 'load', icon: 'unarchive_outlined', testId: 'sim-archive-menu-load' },
        { label: '改名', value: 'rename', icon: 'edit_outlined', testId: 'sim-archive-menu-rename' },
        {
          label: '删除',
          value: 'remove',
          icon: 'delete_outline',
          destructive: true,
          testId: 'sim-archive-menu-delete',
        },
      ],
    })
    // The values of the menu are names of methods of ChatArchives that take the archive, so
    // 'rename' calls `chat.rename(archive)`. Renaming such a method means changing the value in
    // the menu too. Without a choice nothing happens.
    if (action) await chat[action](archive)
  }
  return (
    <div className={styles.row}>
      <Tappable className={styles.open} testId={`sim-archive-${id}`} onTap={() => void read()}>
        <IconTile icon="inventory_2_outlined" color="var(--phone-accent)" size={40} />
        <span className={styles.words}>
          <strong className={styles.name}>{archiveName(archive)}</strong>
          <span className={styles.details}>
            {messageCount} 条消息 · <time>{formatWrittenTime(createdAt)}</time>
          </span>
        </span>
      </Tappable>
      <IconButton
        icon="more_horiz"
        label={`${archiveName(archive)}：更多`}
        size={22}
        color="var(--phone-secondary-text)"
        testId={`sim-archive-more-${id}`}
        onTap={() => void offer()}
      />
    </div>
  )
}
