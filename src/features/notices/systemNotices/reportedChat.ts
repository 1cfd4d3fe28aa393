import type { AppTarget } from '@/core/router'
import { hasHiddenChatHistory, loadHiddenConversations } from '@/shared/delistedChats'
import type { ConversationKind } from '@/shared/records/kinds'

/** The page with the user's chat with a reported agent, or the reason why there is none. */
export type ReportedChat = { readonly opens: AppTarget } | { readonly hint: string }

const KINDS: readonly ConversationKind[] = ['ORDINARY', 'DEZIV']

/** If the agent has been taken down since the report, its chat has moved to a separate page. */
export async function findReportedChat(agentId: string): Promise<ReportedChat> {
  const unanswered = []
  for (const kind of KINDS) {
    const found = await loadHiddenConversations(kind)
    if (typeof found === 'string') {
      unanswered.push(found)
      continue
    }
    const conversation = found.find((chat) => chat.agentId === agentId)
    if (conversation) return { opens: ['/delistedChat', conversation] }
  }
  if (unanswered.length === KINDS.length && !unanswered.includes('failed'))
    return { hint: '暂时无法查看聊天记录，请稍后再试' }
  if (await hasHiddenChatHistory('ORDINARY', agentId)) return { opens: ['/chat', agentId] }
  if (await hasHiddenChatHistory('DEZIV', agentId)) return { opens: ['/dezIVChat', { model_id: agentId }] }
  return {
    hint: unanswered.includes('failed') ? '聊天记录加载失败，请检查网络后重试' : '你和这个智能体没有聊天记录',
  }
}
