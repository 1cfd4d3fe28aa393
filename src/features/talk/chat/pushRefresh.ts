import { onAppLifecycle } from '@/core/appLife'
import { pushSocket } from '@/core/pushSocket'
import { openChats } from '@/shared/openChats'
import type { ChatStore } from './chatStore'

const RETRY_MS = 2000
/** About two minutes. */
const MOST_TRIES = 60

interface PushActions {
  /** Checks at once whether the awaited reply has arrived. */
  hurry(): void
  reload(): void
}

/** Loads messages that don't answer a message from here. If a reply is awaited, they are loaded after it. */
export function followPushes(chat: ChatStore, { hurry, reload }: PushActions) {
  let timer: ReturnType<typeof setTimeout> | undefined

  function refreshAfterPush(tries: number) {
    clearTimeout(timer)
    const { status, busy } = chat.state.get()
    if (status === 'success' && !busy) return reload()
    if (tries === 0) hurry()
    if (tries < MOST_TRIES) timer = setTimeout(refreshAfterPush, RETRY_MS, tries + 1)
  }

  const stop = openChats.onChatMessage((agentId) => {
    if (agentId === chat.agentId.trim()) refreshAfterPush(0)
  })
  // what the agent has sent without a connection, such as while the phone was locked, is not announced later
  let wasConnected = pushSocket.status.get() === 'connected'
  const stopWatching = pushSocket.status.watch((status) => {
    if (status !== 'connected') return
    if (wasConnected) refreshAfterPush(0)
    wasConnected = true
  })
  // nor is what the user has written on another device
  const stopFollowing = onAppLifecycle((life) => {
    if (life === 'resumed') refreshAfterPush(0)
  })
  chat.page.onClose(() => {
    clearTimeout(timer)
    stop()
    stopWatching()
    stopFollowing()
  })
}
