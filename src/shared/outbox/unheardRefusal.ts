import { showInAppBanner } from '@/ui/feedback'
import type { OutboxEntry } from './entry'

/** Tells users who have already left the page that the service has refused, why, and where their text is now. */
export function tellUnheardRefusal({ text, reason }: Pick<OutboxEntry, 'text' | 'reason'>, what: string) {
  const words = reason?.trim() || '服务拒绝了这次请求'
  showInAppBanner({ title: what, message: text ? `${words}，内容已放回输入框` : words, icon: 'error_outline' })
}
