import type { Page } from '@/core/router'
import { userPrefs } from '@/core/userPrefs'
import { askInDialog } from '@/ui/sheets'

/** Tells the user once for each agent that its author requires billing by tokens. */
export async function showForceTokenNoticeOnce(page: Page, agentId: string): Promise<void> {
  const key = `force_token_notice_ack_v1:${agentId.trim()}`
  const isKnown = await userPrefs()
    .readBool(key)
    .catch(() => false)
  if (isKnown || !page.alive || !page.isCurrent()) return
  await askInDialog({
    title: '这个智能体按 token 计费',
    message:
      '作者为这个智能体开启了按 token 计费：和它聊天按实际用量扣能量（设定越长每条越贵），不享受畅聊卡和限免；只能使用标有 token 单价的模型。',
    actions: [{ label: '知道了', value: true }],
  })
  await userPrefs()
    .write(key, true)
    .catch(() => {})
}
