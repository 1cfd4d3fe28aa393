/*
 * Shows one list of chats per kind, with tabs to switch between them, and one exporter for both.
 * The lists and the exporter are made with the page and not with the tab, so switching neither
 * loads a list again nor loses a running export. A tap in a row starts the exporter, its state
 * flows back into the rows as progress, and the finished file goes to the sheet that offers to
 * share or save it.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import type { PagedHolder } from '@/core/pagedHolder'
import { usePageHolder } from '@/core/router'
import type { ConversationKind } from '@/shared/records/kinds'
import type { ConversationRef } from '@/shared/records/references'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView } from '@/ui/states'
import { TabStrip } from '@/ui/TabStrip'
import { ChatExportItem } from './ChatExportItem'
import styles from './ChatExportPage.module.css'
import { createChatExport, exportKeyOf } from './chatExport'
import { showExportDoneSheet } from './ExportDoneSheet'
import { createExportableChats } from './exportableChats'

const TABS: readonly { value: ConversationKind; label: string }[] = [
  { value: 'ORDINARY', label: '普通聊天' },
  { value: 'DEZIV', label: 'vu' },
]

/** Lists chats whose agents are gone, and exports them as text files. */
export default function ChatExportPage({ conversation }: { conversation?: ConversationRef }) {
  // Starts on the tab of the chat the page was opened for. This is only the first value, and later
  // the user's choice counts.
  const [tab, setTab] = useState<ConversationKind>(conversation?.kind ?? 'ORDINARY')
  const { lists, exporter } = usePageHolder((page) => {
    const lists = {
      ORDINARY: createExportableChats('ORDINARY', conversation),
      DEZIV: createExportableChats('DEZIV', conversation),
    }
    // Both lists load at once, so the hidden one is ready or on its way when the user switches.
    for (const list of Object.values(lists)) void list.refresh()
    // The page is passed as the owner of the export, the part that the dialog object plays in
    // `askWithExport`.
    return { lists, exporter: createChatExport(page, showExportDoneSheet) }
  })
  return (
    <PageFrame title="聊天记录导出" fixed>
      <p className={styles.note}>
        这里列出因智能体下架、删除或释放而从消息列表里消失的对话。只能导出你自己的聊天记录。
      </p>
      <TabStrip tabs={TABS} value={tab} onChange={setTab} look="pill" label="聊天记录" />
      <ExportList key={tab} kind={tab} list={lists[tab]} exporter={exporter} wanted={conversation} />
    </PageFrame>
  )
}

interface ExportListProps {
  kind: ConversationKind
  list: PagedHolder<ConversationRef>
  exporter: ReturnType<typeof createChatExport>
  /**
   * Undefined if the page was opened without a chat, and then no row is marked. It is compared by
   * export key, because the loaded chat is a different object from the one in the page's
   * parameter.
   */
  wanted: ConversationRef | undefined
}

/**
 * The parent gives it the tab as its `key`, so React builds it anew for each tab and keeps no view
 * state of the other one. The chats themselves stay in the list holder.
 */
function ExportList({ kind, list, exporter, wanted }: ExportListProps) {
  // One subscription for the whole list: each change of the progress redraws the rows with the
  // same value.
  const progress = useHolder(exporter.state)
  return (
    <ScrollArea onRefresh={list.refresh}>
      <PagedList
        list={list}
        loading={<ExportListSkeleton />}
        empty={<EmptyStateView icon="inbox_outlined" title="没有需要找回的聊天记录" />}
        end="没有更多了"
      >
        {(chats) => (
          <ul className={styles.list} data-testid={`chat-export-${kind}`}>
            {chats.map((chat) => (
              <ChatExportItem
                key={chat.agentId}
                chat={chat}
                isWanted={wanted !== undefined && exportKeyOf(wanted) === exportKeyOf(chat)}
                progress={progress}
                onExport={() => void exporter.start(chat)}
              />
            ))}
          </ul>
        )}
      </PagedList>
    </ScrollArea>
  )
}

const ExportListSkeleton = () => (
  <ul className={styles.list} aria-label="加载中">
    {['1', '2', '3', '4'].map((place) => (
      <li key={place} className={styles.skeleton}>
        <SkeletonBox shape="circle" width={48} height={48} />
        <div>
          <SkeletonBox width={120} height={14} />
          <SkeletonBox width={90} height={12} />
          <SkeletonBox height={12} />
        </div>
      </li>
    ))}
  </ul>
)
