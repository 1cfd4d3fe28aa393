import { apiGet, apiPost, raisingCall } from '@/core/api'
import { pickTextOr } from '@/core/fields'
import { stateHolder } from '@/core/holders'
import { asJsonObject, type JsonObject, readBool, readObjectList, readText, readTime, textOf } from '@/core/json'
import { showSnack } from '@/ui/feedback'
import { readNoticeImages } from './noticeRecords'

/** A notice of the service about one of the user's agents. */
export interface AgentReviewRef {
  /** 2 for an agent of the micro-chat, 1 for any other. */
  readonly agentKind: 1 | 2
  readonly agentId: string
  /** An automatic check of what the agent says, in place of a review. */
  readonly isCheck: boolean
}

export interface SystemNotice {
  readonly id: string
  readonly kind: 'text' | 'textImage'
  readonly title: string
  readonly content: string
  readonly createTime: Date
  readonly imageUrls: readonly string[]
  readonly hasRead: boolean
  readonly agentReview: AgentReviewRef | undefined
  /** The agent that the user had reported, when the report was turned down. */
  readonly reportedAgentId: string | undefined
}

/** "agent_review:2:10001"; whatever follows the kind is the id, also with colons in it. */
export function parseAgentReviewRef(type: string): AgentReviewRef | undefined {
  const [, prefix, kind = '', id = ''] = /^(agent_review|agent_content_review):([^:]*):(.*)$/s.exec(type) ?? []
  const agentId = id.trim()
  if (!prefix || !agentId) return undefined
  return { agentKind: Number(kind) === 2 ? 2 : 1, agentId, isCheck: prefix === 'agent_content_review' }
}

const parseReportedAgent = (type: string): string | undefined =>
  /^content_report_result:REJECT:(.*)$/s.exec(type)?.[1]?.trim() || undefined

export function parseSystemNotice(object: JsonObject): SystemNotice {
  const type = textOf(object.type)
  const imageUrls = readNoticeImages(object.images ?? object.image_urls)
  return {
    id: textOf(object.id),
    kind: imageUrls.length > 0 || type === 'image' ? 'textImage' : 'text',
    title: readText(object.title, '系统通知'),
    // The service spells it so.
    content: pickTextOr(object, ['dcription', 'content']),
    createTime: readTime(object.create_time ?? object.createTime) ?? new Date(),
    imageUrls,
    hasRead: readBool(object.has_read ?? object.is_read, 'gomoku'),
    agentReview: parseAgentReviewRef(type),
    reportedAgentId: parseReportedAgent(type),
  }
}

const PAGE_SIZE = 15

async function fetchSystemNoticePage(page: number) {
  const call = apiGet('/notice/getSystemNoticePage', { query: { page, page_size: PAGE_SIZE } })
  const data = asJsonObject(await raisingCall('系统消息加载失败', call))
  return {
    items: readObjectList(data?.list, parseSystemNotice),
    hasMore: readBool(data?.hasMore ?? data?.has_more, 'gomoku'),
  }
}

const markNoticeRead = (id: string) =>
  raisingCall('消息已读状态更新失败', apiPost('/notice/readOne', { query: { id } }))

/** The list, with those of `further` that it doesn't have yet; without an id nobody can tell. */
function appendNew(listed: readonly SystemNotice[], further: readonly SystemNotice[]): SystemNotice[] {
  const known = new Set(listed.map(({ id }) => id))
  const fresh = further.filter(({ id }) => {
    const isNew = id === '' || !known.has(id)
    known.add(id)
    return isNew
  })
  return [...listed, ...fresh]
}

const asRead = (notice: SystemNotice): SystemNotice => (notice.hasRead ? notice : { ...notice, hasRead: true })

const FAILED = '加载失败，请下拉重试'

export interface SystemNoticeListState {
  readonly items: readonly SystemNotice[]
  readonly loading: boolean
  readonly loadingMore: boolean
  readonly hasMore: boolean
  readonly error: string | undefined
}

const firstState: SystemNoticeListState = {
  items: [],
  loading: false,
  loadingMore: false,
  hasMore: true,
  error: undefined,
}

export const countUnread = ({ items }: SystemNoticeListState): number => items.filter(({ hasRead }) => !hasRead).length

/** The service's notices to the user, newest first. Each opening of their page makes its own, and so loads anew. */
export function createSystemNoticeStore() {
  const state = stateHolder(firstState)
  let page = 0
  let newestRefresh = 0
  /** What was read here stays so, also when an answer comes that was written before. */
  const readHere = new Set<string>()
  let timesAllRead = 0

  async function fetchPage(number: number) {
    const timesBefore = timesAllRead
    const { items, hasMore } = await fetchSystemNoticePage(number)
    const isRead = ({ id }: SystemNotice) => timesAllRead !== timesBefore || readHere.has(id)
    return { items: items.map((notice) => (isRead(notice) ? asRead(notice) : notice)), hasMore }
  }

  return {
    get: state.get,
    watch: state.watch,

    async refreshSystemNotices(): Promise<void> {
      if (state.get().loading) return
      newestRefresh++
      state.patch({ loading: true, loadingMore: false, error: undefined })
      try {
        const { items, hasMore } = await fetchPage(0)
        page = 0
        state.patch({ items: appendNew([], items), hasMore, loading: false })
      } catch {
        const isShown = state.get().items.length > 0
        state.patch({ loading: false, error: isShown ? undefined : FAILED })
        if (isShown) showSnack(FAILED)
      }
    },

    async loadMoreSystemNotices(): Promise<void> {
      const { loading, loadingMore, hasMore } = state.get()
      if (loading || loadingMore || !hasMore) return
      const refresh = newestRefresh
      state.patch({ loadingMore: true, error: undefined })
      try {
        const next = await fetchPage(page + 1)
        if (refresh !== newestRefresh) return
        page++
        state.patch({ items: appendNew(state.get().items, next.items), hasMore: next.hasMore, loadingMore: false })
      } catch {
        if (refresh === newestRefresh) state.patch({ loadingMore: false, error: '加载更多失败' })
      }
    },

    /** At once here; the service learns it when it can. */
    markNoticeRead(notice: SystemNotice) {
      if (notice.hasRead) return
      state.patch({ items: state.get().items.map((other) => (other === notice ? asRead(other) : other)) })
      if (!notice.id) return
      readHere.add(notice.id)
      markNoticeRead(notice.id).catch((error) => console.debug('消息已读状态更新失败', error))
    },

    /** Only here: the count of unread notices tells the service. */
    markAllLoadedRead() {
      timesAllRead++
      const items = state.get().items.map(asRead)
      for (const { id } of items) readHere.add(id)
      state.patch({ items })
    },
  }
}

export type SystemNoticeStore = ReturnType<typeof createSystemNoticeStore>
