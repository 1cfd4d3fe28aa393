import { copyText } from '@/platform/clipboard'
import { readCardText } from '@/shared/messageText/cardText'
import { showToast } from '@/ui/feedback'
import { markAiGenerated } from '@/ui/text/markAiGenerated'

/** Puts a message on the clipboard, marked where an AI has written it, and says so. */
export async function copyMessage(text: string, { isAi, done = '已复制' }: { isAi: boolean; done?: string }) {
  const isCopied = await copyText(isAi ? markAiGenerated(readCardText(text)) : text)
  showToast(isCopied ? done : '复制失败，请重试')
}
