/*
 * Puts the title, header buttons, search field and footer around the conversation list. One
 * ListPage, made here, holds the search text and the selection and is passed to the parts that
 * change them, so they stay in step. While `selected` is a set, even an empty one, the title,
 * buttons and footer switch to batch mode.
 */
import { useHolder } from '@/core/holders'
import { useBackGuard, usePageHolder } from '@/core/router'
import { MicroChatTabBar } from '@/shared/microChat/MicroChatTabBar'
import { IconButton } from '@/ui/buttons'
import { PageFrame } from '@/ui/PageFrame'
import { SearchField } from '@/ui/SearchField'
import { createListPage, type ListPage } from '../listPage'
import { BatchActionBar } from './BatchActionBar'
import { ConversationListBody } from './ConversationListBody'
import styles from './MicroChatListPage.module.css'
import { MoreButton } from './MoreButton'

/** The messenger's first page: all conversations. */
export default function MicroChatListPage() {
  const page = usePageHolder((own) => createListPage(own))
  const { query, selected } = useHolder(page.state)
  // `selected` is the value from the last render, so stopSelecting doesn't change the result of
  // the same call. The first step back during a selection gives false and only ends the selection;
  // the next one gives true.
  useBackGuard(() => {
    page.stopSelecting()
    return selected === undefined
  })
  return (
    <PageFrame
      className={styles.page}
      title={selected ? <span className={styles.count}>管理单聊 · {selected.size}</span> : 'vu'}
      actions={<HeaderActions page={page} isSelecting={selected !== undefined} />}
      footer={selected ? <BatchActionBar page={page} count={selected.size} /> : <MicroChatTabBar tab="message" />}
      fixed
      testId="micro-chat-list"
    >
      <SearchField
        className={styles.search}
        value={query}
        onChange={page.search}
        hint="搜索"
        wholeWords
        centred
        endsWhenEmptied
        testId="sim-qq-message-search"
      />
      <ConversationListBody page={page} />
    </PageFrame>
  )
}

const HeaderActions = ({ page, isSelecting }: { page: ListPage; isSelecting: boolean }) =>
  isSelecting ? (
    <IconButton icon="done_all" label="全选或取消全选" size={22} onTap={page.toggleAll} />
  ) : (
    <>
      <IconButton icon="checklist" label="批量管理单聊" size={22} onTap={page.startSelecting} />
      <MoreButton page={page} />
    </>
  )
