import type { Page } from '@/core/router'
import { isUnderWay, outboxFor } from '@/shared/outbox'

/**
 * Clearing, resetting, rewinding, deleting and opening another archive go on when their page is closed, and what is written meanwhile would be
 * deleted with the rest. So no chat shows a conversation that is being changed: not at its next opening, nor in another
 * tab, nor after a restart.
 */
const changes = outboxFor('conversation change')

/** Whoever has asked for a change knows of it. */
const askers = new Set<Page>()

/** After a restart nobody hears the end any more: by then the service has long had the request. */
const UNHEARD_MS = 10_000

const findChanges = (agentId: string) =>
  changes.state.get().filter((entry) => entry.place === agentId && isUnderWay(entry))

/** `page` is the chat that asks, if it is one. */
export async function changeConversation<T>(
  agentId: string,
  page: Page | undefined,
  request: () => Promise<T>,
): Promise<T> {
  if (page) askers.add(page)
  try {
    return await changes.send({ place: agentId, key: 'change' }, request)
  } finally {
    if (page) askers.delete(page)
  }
}

/** Resolves when nothing is being changed, which mostly is at once. */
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

/** The conversation is no more, in all its archives: nobody waits for what was never sent there. */
export function announceDeletedConversation(agentId: string) {
  for (const listener of deletionListeners) listener(agentId)
}

export const onDeletedConversation = (listener: Listener) => void deletionListeners.add(listener)

/** Told which conversation begins to change, in this tab or another one; answers the way to stop. */
export function watchAllConversationChanges(listener: (agentId: string) => void): () => void {
  let known: readonly string[] = []
  return changes.state.watch((all) => {
    const before = known
    known = all.filter(isUnderWay).map(({ place }) => place)
    for (const place of known) if (!before.includes(place)) listener(place)
  })
}

/** For a chat that lies open while another page changes the same conversation. */
export function followConversationChanges(agentId: string, page: Page, reload: () => void) {
  page.onClose(watchAllConversationChanges((changing) => changing === agentId && !askers.has(page) && reload()))
}
