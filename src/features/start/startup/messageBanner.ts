import type { AppTarget } from '@/core/router'
import type { ProactiveNotice } from '@/features/notices/systemNotices'
import { cutGraphemes } from '@/ui/text/graphemes'

/** A banner that looks like a message of the simulated phone. */
export interface MessageBanner {
  readonly title: string
  readonly message: string
  readonly imageUrl?: string
  /** The page that a tap opens. */
  readonly opens?: AppTarget
}

const MOST_NAMES = 3
/** Longer names would push the number of messages out of the banner's two lines. */
const LONGEST_NAMES = 16

/** Makes one banner for one or more messages of agents. */
export function describeMessages(notices: readonly ProactiveNotice[]): MessageBanner {
  const [first] = notices
  if (first && notices.length === 1) {
    const { noticeType, agentName, avatarUrl, content, agentId } = first
    const isPaused = noticeType === 'PAUSED'
    return {
      title: isPaused ? '主动消息已暂停' : agentName,
      message: content,
      imageUrl: isPaused ? undefined : avatarUrl,
      opens: agentId ? ['/dezIVChat', { model_id: agentId }] : undefined,
    }
  }
  const senders = [...new Set(notices.map(({ agentName }) => agentName).filter(Boolean))]
    .slice(0, MOST_NAMES)
    .join('、')
  const names = cutGraphemes(senders, LONGEST_NAMES)
  return {
    title: 'vu',
    message: `${names ? `${names}${names === senders ? '' : '…'} 等发来 ` : ''}${notices.length} 条新消息`,
    opens: ['/simPhone'],
  }
}
