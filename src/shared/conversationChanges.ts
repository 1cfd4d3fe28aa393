import type { Page } from '@/core/router'
import { failAfterLanding, isUnderWay, outboxFor } from '@/shared/outbox'

/**
 * Clearing, resetting, rewinding or deleting a conversation and opening another archive continue when the page is
 * closed. A message that is written meanwhile would be deleted, too. So until the change has ended no chat shows the
 * conversation, not even in another tab or after a restart.
 */
const changes = outboxFor('conversation change')

/** The chats that have asked for a change themselves. They needn't reload. */
const askers = new Set<Page>()

/** After a restart, nothing reports the end of the change, so chats only wait for this time. */
const UNHEARD_MS = 10_000

const findChanges = (agentId: string) =>
  changes.state.get().filter((entry) => entry.place === agentId && isUnderWay(entry))

/** Wrap this around a request that changes the conversation. `page` is the chat that asks for it, if any. */
export async function changeConversation<T>(
  agentId: string,
  page: Page | undefined,
  request: () => Promise<T>,
): Promise<T> {
  if (page) askers.add(page)
  try {
    return await changes.send({ place: agentId, key: 'change' }, () => failAfterLanding(request))
  } finally {
    if (page) askers.delete(page)
  }
}

/** Resolves when the conversation isn't being changed, so usually at once. */
export async function awaitConversationChanges(agentId: string): Promise<void> {
  await changes.ready()
  if (findChanges(agentId).length === 0) return
  await new Promise<void>((done) => {
    const end = () => {
      stop()
      clearTimeout(timer)
      done()
    }
    const stop = changes.state.watch(() => findChanges(agentId).length === 0 && end())
    const timer = setTimeout(() => findChanges(agentId).every(({ state }) => state === 'doubtful') && end(), UNHEARD_MS)
  })
}

type Listener = (agentId: string) => void
const deletionListeners = new Set<Listener>()

/** Call this when a conversation was deleted with all its archives, so that its unsent messages are dropped, too. */
export function announceDeletedConversation(agentId: string) {
  for (const listener of deletionListeners) listener(agentId)
}

export const onDeletedConversation = (listener: Listener) => void deletionListeners.add(listener)

/** Calls the listener when a change begins, in this tab or another one. Returns a function that stops this. */
export function watchAllConversationChanges(listener: (agentId: string) => void): () => void {
  let known: readonly string[] = []
  return changes.state.watch((all) => {
    const before = known
    known = all.filter(isUnderWay).map(({ place }) => place)
    for (const place of known) if (!before.includes(place)) listener(place)
  })
}

/** Reloads an open chat after another page has changed its conversation. */
export function followConversationChanges(agentId: string, page: Page, reload: () => void) {
  page.onClose(watchAllConversationChanges((changing) => changing === agentId && !askers.has(page) && reload()))
}
