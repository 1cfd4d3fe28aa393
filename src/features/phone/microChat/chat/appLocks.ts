import type { Page } from '@/core/router'
import { type AppLockMessage, applyAppLockEffects, type LockingAgent, rerunAppLockEffects } from '@/shared/appLock'
import type { Conversation } from '@/shared/microChat/conversation'
import type { MicroChatMessage } from '@/shared/microChat/records/message'

const LOCK_KINDS = ['APP_LOCK', 'APP_UNLOCK']
/** Older messages no longer lock or unlock anything. */
const RECENT = 30

const toLockMessage = ({ id, messageType, content, isMine, createTime }: MicroChatMessage): AppLockMessage => ({
  id,
  type: messageType,
  text: content,
  isMine,
  sortTime: createTime,
})

/**
 * Agents lock and unlock apps of the real phone with messages, also with those that arrived while the chat was closed.
 */
export function followAppLocks(page: Page, { state, onTurn }: Conversation, agentOf: () => LockingAgent) {
  let seen: readonly MicroChatMessage[] = []
  const stops = [
    onTurn((turn) => void applyAppLockEffects(agentOf(), turn.map(toLockMessage))),
    state.watch(({ messages }) => {
      if (messages === seen) return
      seen = messages
      const hasLocks = messages.slice(-RECENT).some(({ messageType }) => LOCK_KINDS.includes(messageType))
      if (hasLocks) void rerunAppLockEffects(agentOf(), messages.map(toLockMessage))
    }),
  ]
  page.onClose(() => {
    for (const stop of stops) stop()
  })
}
