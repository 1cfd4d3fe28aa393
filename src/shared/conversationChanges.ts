import type { Page } from '@/core/router'
import { session } from '@/core/session'

interface Change {
  readonly agentId: string
  /** The page that asked for it knows by itself. */
  readonly page: Page | undefined
  readonly end: Promise<unknown>
}

let running: readonly Change[] = []
const followers = new Set<(change: Change) => void>()
session.onUserChange(() => {
  running = []
})

/**
 * Clears, resets, rewinds or deletes a conversation. That goes on when its page is closed, and what is written meanwhile would be
 * deleted with the rest: no other page shows this conversation before the end.
 */
export async function changeConversation<T>(
  agentId: string,
  page: Page | undefined,
  request: () => Promise<T>,
): Promise<T> {
  const end = request()
  const change = { agentId, page, end }
  running = [...running, change]
  for (const follower of followers) follower(change)
  try {
    return await end
  } finally {
    running = running.filter((other) => other !== change)
  }
}

/** Undefined when nothing is being changed. Never rejects. */
export function conversationChange(agentId: string): Promise<unknown> | undefined {
  const changes = running.filter((change) => change.agentId === agentId)
  return changes.length > 0 ? Promise.allSettled(changes.map(({ end }) => end)) : undefined
}

/** For a chat that lies open while another page changes the same conversation. */
export function followConversationChanges(agentId: string, page: Page, reload: () => void) {
  const follower = (change: Change) => {
    if (change.agentId === agentId && change.page !== page) reload()
  }
  followers.add(follower)
  page.onClose(() => followers.delete(follower))
}
