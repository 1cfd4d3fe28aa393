import { copyText } from '@/platform/clipboard'
import { readCardText } from '@/shared/messageText/cardText'
import { showToast } from '@/ui/feedback'
import { markAiGenerated } from '@/ui/text/markAiGenerated'

/** Copies a message and tells the user. Texts by an AI are marked as such. */
export async function copyMessage(text: string, { isAi, done = '已复制' }: { isAi: boolean; done?: string }) {
  const isCopied = await copyText(isAi ? markAiGenerated(readCardText(text)) : text)
  showToast(isCopied ? done : '复制失败，请重试')
}
