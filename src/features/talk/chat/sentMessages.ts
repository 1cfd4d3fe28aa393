import { router } from '@/core/router'
import { openChats } from '@/shared/openChats'
import { isUnderWay, type OutboxEntry, tellUnheardRefusal } from '@/shared/outbox'
import { followStranded } from '@/shared/talk/strandedWords'
import { agentOfPlace, type OpenArchive } from './archivePlace'
import type { ChatStore } from './chatStore'
import type { ChatHistory } from './history'
import type { ChatMessage } from './records/message'
import { bubblesOf, replyId, replyOutbox, sentId } from './replyOutbox'
import { mergeTimeline } from './timeline'

const RETRY_MS = 3000

const isStrandingTold = followStranded(replyOutbox, {
  hasPage: (place) => openChats.hasPage(agentOfPlace(place)),
  open: (place) => void router.show('/chat', agentOfPlace(place)),
})

/** Shows the messages that were sent in a chat and aren't answered yet, and loads answers that the page has missed. */
export function showSentMessages(chat: ChatStore, history: ChatHistory, archive: OpenArchive) {
  const { state, page } = chat
  /** Entries of all archives, because it may not be known yet which one is open. */
  let known: readonly OutboxEntry[] = []
  let shown: readonly OutboxEntry[] = []
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The id of the request whose answer this page receives itself. */
  let live = ''
  /** Entries that the user has deleted. They leave the outbox without an answer. */
  const deletedIds = new Set<string>()

  async function fetchAnswers(): Promise<void> {
    clearTimeout(timer)
    try {
      await history.reloadMessages()
    } catch {
      if (page.alive) timer = setTimeout(fetchAnswers, RETRY_MS)
    }
  }

  /** Puts the text back into the input, and tells the user why if they don't know yet. */
  function takeBack({ id }: OutboxEntry) {
    const entry = replyOutbox.take(id)
    if (!entry) return
    chat.returnText(entry.text)
    if (id !== live && !isStrandingTold(entry))
      tellUnheardRefusal(entry, entry.text ? '上一条没有发送成功' : '上一次没有得到回复')
  }

  function follow() {
    if (!page.alive) return
    const all = replyOutbox.state.get().filter(({ place }) => archive.isOfAgent(place))
    const gone = known.filter(({ id }) => !all.some((entry) => entry.id === id))
    if (state.get().status !== 'success') {
      // The timeline that is being loaded may be older than the answer, so remember these entries until then.
      known = [...gone, ...all]
      return
    }
    known = all
    const now = all.filter(({ place }) => archive.isOpen(place))
    const wasOpen = shown.some(isUnderWay)
    shown = now
    const ids = new Set(now.flatMap((entry) => [sentId(entry), replyId(entry)]))
    const before = state.get().messages
    const bubbles = now.flatMap(bubblesOf).map((bubble) => {
      const drawn = before.find(({ id }) => id === bubble.id)
      // Keep the part of the reply that is already visible.
      return bubble.typing && drawn?.typing ? { ...bubble, content: drawn.content } : bubble
    })
    state.patch({ messages: mergeTimeline([...before.filter(({ id }) => !ids.has(id)), ...bubbles]) })
    if (now.some(isUnderWay)) chat.setBusy(true)
    else if (wasOpen && !live) chat.setBusy(false)
    for (const entry of now) if (entry.state === 'refused') takeBack(entry)
    const isAnswered = gone.some(({ id, state }) => id !== live && state !== 'returned' && !deletedIds.has(id))
    // A skipped reload is made up for once nothing is being sent any more.
    if (isAnswered || (!live && !now.some(isUnderWay) && history.takeMissedReload())) void fetchAnswers()
  }

  const stop = replyOutbox.state.watch(follow)
  page.onClose(() => {
    clearTimeout(timer)
    stop()
  })

  return {
    follow,
    fetchAnswers,
    /** Call this when the user has deleted these messages. */
    forget(deleted: readonly ChatMessage[]) {
      const isDeleted = (id: string) => deleted.some((message) => message.id === id)
      for (const entry of shown) {
        if (!isDeleted(sentId(entry)) && !isDeleted(replyId(entry))) continue
        deletedIds.add(entry.id)
        void replyOutbox.settle(entry.id)
      }
    },
    find: (isIt: (entry: OutboxEntry) => boolean): OutboxEntry | undefined => shown.find(isIt),
    /** Call this when the page starts to wait for the answer itself. */
    beginLive(id: string) {
      live = id
    },
    /** Call this when the answer has arrived, or won't arrive any more. */
    endLive(isAnswered: boolean) {
      const isSettled = !shown.some(({ id }) => id === live)
      live = ''
      if (isSettled && !isAnswered) void fetchAnswers()
    },
    isWaiting: () => shown.some(isUnderWay),
    /** Call this while the timeline is being loaded. Finds out which archive the sent messages belong to. */
    async prepare() {
      await replyOutbox.ready()
      if (replyOutbox.state.get().some(({ place }) => archive.isOfAgent(place))) await archive.resolve()
    },
    /** Call this when the timeline has been loaded. */
    async open() {
      await this.prepare()
      follow()
      await replyOutbox.lookAgain(archive.isOpen)
    },
  }
}

export type SentMessages = ReturnType<typeof showSentMessages>
