import { userPrefs } from '@/core/userPrefs'

const KEY = 'delisted_conversation_hidden_v1:DEZIV'
const MOST_HIDDEN = 500

/** Conversations with agents that were taken down, which the user has hidden on this device. */
export function createHiddenChats(own = userPrefs()) {
  const read = async (): Promise<string[]> => (await own.readTextList(KEY)) ?? []
  return {
    /** Returns an empty list if reading fails. */
    read: () =>
      read().catch((error): string[] => {
        console.debug('读取已隐藏的已下架会话失败：', error)
        return []
      }),
    async hide(agentId: string): Promise<void> {
      const hidden = await read()
      if (!hidden.includes(agentId)) await own.write(KEY, [...hidden, agentId].slice(-MOST_HIDDEN))
    },
  }
}
