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

/** Shows in one open chat what was sent there and not answered yet, and fetches what was answered unheard. */
export function showSentMessages(chat: ChatStore, history: ChatHistory, archive: OpenArchive) {
  const { state, page } = chat
  /** Of all archives: which one is open may not be known yet. */
  let known: readonly OutboxEntry[] = []
  let shown: readonly OutboxEntry[] = []
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The request whose answer this page hears itself. */
  let live = ''
  /** By the user: nothing has answered them. */
  const deletedIds = new Set<string>()

  async function fetchAnswers(): Promise<void> {
    clearTimeout(timer)
    try {
      await history.reloadMessages()
    } catch {
      if (page.alive) timer = setTimeout(fetchAnswers, RETRY_MS)
    }
  }

  /** The words go back into the input. Whoever has waited for them elsewhere is told why. */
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
      // Answered while the timeline is being loaded: what comes then may be older than the reply.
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
      // What has been written so far stays in sight.
      return bubble.typing && drawn?.typing ? { ...bubble, content: drawn.content } : bubble
    })
    state.patch({ messages: mergeTimeline([...before.filter(({ id }) => !ids.has(id)), ...bubbles]) })
    if (now.some(isUnderWay)) chat.setBusy(true)
    else if (wasOpen && !live) chat.setBusy(false)
    for (const entry of now) if (entry.state === 'refused') takeBack(entry)
    const isAnswered = gone.some(({ id, state }) => id !== live && state !== 'returned' && !deletedIds.has(id))
    // A reload waits while anything is under way.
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
    /** The user has deleted these messages. */
    forget(deleted: readonly ChatMessage[]) {
      const isDeleted = (id: string) => deleted.some((message) => message.id === id)
      for (const entry of shown) {
        if (!isDeleted(sentId(entry)) && !isDeleted(replyId(entry))) continue
        deletedIds.add(entry.id)
        void replyOutbox.settle(entry.id)
      }
    },
    find: (isIt: (entry: OutboxEntry) => boolean): OutboxEntry | undefined => shown.find(isIt),
    /** This page listens to the answer itself. */
    beginLive(id: string) {
      live = id
    },
    /** It has heard the answer, or will not. */
    endLive(isAnswered: boolean) {
      const isSettled = !shown.some(({ id }) => id === live)
      live = ''
      if (isSettled && !isAnswered) void fetchAnswers()
    },
    isWaiting: () => shown.some(isUnderWay),
    /** While the timeline is being loaded: finds out which messages belong to it. */
    async prepare() {
      await replyOutbox.ready()
      if (replyOutbox.state.get().some(({ place }) => archive.isOfAgent(place))) await archive.resolve()
    },
    /** The timeline has just been loaded. */
    async open() {
      await this.prepare()
      follow()
      await replyOutbox.lookAgain(archive.isOpen)
    },
  }
}

export type SentMessages = ReturnType<typeof showSentMessages>
