import { openChats } from '@/shared/openChats'
import type { ChatStore } from './chatStore'

const RETRY_MS = 2000
/** About two minutes: a reply that takes longer brings the message with its own end. */
const MOST_TRIES = 60

interface PushActions {
  /** Looks at once whether the reply that is being waited for has come; false when none is. */
  hurry(): boolean
  reload(): void
}

/** Loads what the agent has written by itself. While a reply is being written it waits, so that none is lost. */
export function followPushes(chat: ChatStore, { hurry, reload }: PushActions) {
  let timer: ReturnType<typeof setTimeout> | undefined

  function refreshAfterPush(tries: number) {
    clearTimeout(timer)
    if (hurry()) return
    const { status, busy } = chat.state.get()
    if (status === 'success' && !busy) return reload()
    if (tries < MOST_TRIES) timer = setTimeout(refreshAfterPush, RETRY_MS, tries + 1)
  }

  const stop = openChats.onChatMessage((agentId) => {
    if (agentId === chat.agentId.trim()) refreshAfterPush(0)
  })
  chat.page.onClose(() => {
    clearTimeout(timer)
    stop()
  })
}
