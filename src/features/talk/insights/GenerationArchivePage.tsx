/*
 * Lists the pieces written in the background, with a tab for each kind. The archive holder keeps
 * the chosen filter and a separate list per filter, and the page draws the list that belongs to
 * the filter. Taps on tabs and rows go back to the holder, which decides what to load or open.
 */
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { AiDisclosureLine } from '@/ui/aiMarks'
import { IconButton, PrimaryButton } from '@/ui/buttons'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView } from '@/ui/states'
import { TabStrip } from '@/ui/TabStrip'
import { createArchive } from './archive'
import { ARCHIVE_FILTERS, type ArchiveFilter } from './archiveEntry'
import styles from './GenerationArchivePage.module.css'
import { GenerationTaskRow } from './GenerationTaskRow'

/**
 * The tabs follow the order of the keys in ARCHIVE_FILTERS. The cast is needed because
 * Object.entries types its keys as plain strings.
 */
const TABS = Object.entries(ARCHIVE_FILTERS).map(([value, { label }]) => ({ value: value as ArchiveFilter, label }))

/**
 * The filter is also the key of the scroll area, so a change of tab builds a new one and the
 * position in the old list isn't carried over.
 */
export default function GenerationArchivePage() {
  const archive = usePageHolder(createArchive)
  const filter = useHolder(archive.filter)
  const list = archive.listOf(filter)
  // Only the loading flag is read here, for the refresh button. The rows reach the screen through
  // PagedList, which gets the list itself.
  const loading = useHolder(list.state, (state) => state.loading)
  return (
    <PageFrame
      title="生成档案"
      actions={<IconButton icon="refresh" label="刷新" busy={loading} onTap={() => void list.refresh()} />}
      fixed
    >
      <TabStrip tabs={TABS} value={filter} onChange={archive.choose} layout="scroll" label="种类" />
      <ScrollArea key={filter} onRefresh={list.refresh} className={styles.list}>
        <AiDisclosureLine text="档案内容由人工智能生成 · 角色并非真人" testId="generated-archive-ai-label" />
        <PagedList list={list} empty={<NoArchive />} end="">
          {(entries) => (
            <ul>
              {entries.map((entry) => (
                <li key={entry.id}>
                  <GenerationTaskRow entry={entry} onOpen={() => void archive.open(entry)} />
                </li>
              ))}
            </ul>
          )}
        </PagedList>
      </ScrollArea>
    </PageFrame>
  )
}

/** Leads to the user's chats, because all pieces are ordered there. */
const NoArchive = () => (
  <EmptyStateView
    icon="inventory_2"
    title="暂无生成档案"
    message="聊天时点开输入框旁的＋，可以查 TA 的手机、看 TA 的印象和日记，或把对话写成故事。写好后都收在这里。"
  >
    <PrimaryButton label="看看聊过的智能体" height={40} glow={false} onTap={() => void router.push('/history')} />
  </EmptyStateView>
)
