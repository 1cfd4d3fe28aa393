import { encodePathSegment } from '@/core/api'
import { asJsonObject, isAbsent, type JsonObject, parseJson, textOf } from '@/core/json'
import type { AppTarget } from '@/core/router'
import {
  type ProactiveNotice,
  parseProactiveNotice,
  parseUrgentNotice,
  type UrgentNotice,
} from '@/features/notices/systemNotices'
import { readCardPreview } from '@/shared/messageText/cardText'
import { type InsightFeature, readInsightFeature } from '@/shared/records/kinds'
import type { IconName } from '@/ui/Icon'

interface PushBanner {
  readonly title: string
  readonly message: string
  readonly icon: IconName
  readonly imageUrl?: string
  /** The page that a tap opens, with its argument. */
  readonly opens?: AppTarget
  /** The banner looks like a message of the simulated phone. */
  readonly isMicroChat?: boolean
}

export interface PushNoticesTools {
  refreshCounts(): unknown
  refreshEnergy(): unknown
  isChatOpen(agentId: string): boolean
  announceChatMessage(agentId: string): void
  queueProactiveNotice(notice: ProactiveNotice): void
  queueUrgentNotice(notice: UrgentNotice): void
  showBanner(banner: PushBanner): void
}

/** Reads the fields of one notice. */
function readerOf(notice: JsonObject) {
  const any = (key: string, fallback = ''): string => (isAbsent(notice[key]) ? fallback : textOf(notice[key]))
  /** Reads a text that is shown to the user. Throws for any other type, because the notice is then broken. */
  const text = (key: string, fallback = ''): string => {
    const value = notice[key]
    if (!isAbsent(value) && typeof value !== 'string') throw new TypeError(`"${key}" is no text`)
    return value ?? fallback
  }
  return { any, text, id: (key: string) => any(key).trim(), picture: (key: string) => text(key) || undefined }
}

type Fields = ReturnType<typeof readerOf>

function letterPage({ id }: Fields): AppTarget {
  const letterId = id('letterId')
  return [letterId ? `/simTimeMailLetter/${encodePathSegment(letterId)}` : '/simTimeMail']
}

const resultOf = ({ any }: Fields) => ({
  model_id: any('modelId'),
  model_name: any('modelName'),
  avatar_url: any('avatarUrl'),
  result_id: any('resultId'),
})

const WRITTEN: Readonly<Record<InsightFeature, [noun: string, icon: IconName]>> = {
  impression: ['印象', 'psychology'],
  diary: ['日记本', 'menu_book'],
  conversationStory: ['对话故事', 'auto_stories'],
}

const bannerOf: Readonly<Record<string, (fields: Fields) => PushBanner>> = {
  chat_message: ({ text, id, picture }) => ({
    title: text('sender_name', '新消息'),
    message: readCardPreview(text('content')),
    icon: 'chat_bubble',
    imageUrl: picture('avatar'),
    opens: id('model_id') ? ['/chat', id('model_id')] : undefined,
  }),
  system_notice: ({ text, any }) => {
    const isGift = any('noticeType') === 'gift_share'
    return {
      title: text('title', isGift ? '收到礼物分成' : '系统通知'),
      message: text('content'),
      icon: isGift ? 'card_giftcard' : 'campaign',
      opens: ['/systemMessage'],
    }
  },
  deziv_spark: ({ text, id, picture }) => ({
    title: text('title', '火花点亮'),
    message: text('content', '你们的聊天火花有了新变化'),
    icon: 'local_fire_department',
    imageUrl: picture('avatarUrl'),
    opens: id('modelId') ? ['/dezIVSpark', { model_id: id('modelId') }] : undefined,
    isMicroChat: true,
  }),
  sim_date_offer: ({ text, any, picture }) => ({
    title: `${any('agentName', '你的好友')}邀请你赴约`,
    message: text('content', '收到一份新的赴约邀请'),
    icon: 'local_cafe',
    imageUrl: picture('agentAvatarUrl'),
    opens: ['/simDate'],
  }),
  sim_date_reminder: ({ text, id }) => ({
    title: '赴约即将开始',
    message: text('content', '约定的出发时间快到了'),
    icon: 'schedule',
    opens: id('sessionId') ? ['/simDateSession', { sessionId: id('sessionId') }] : ['/simDate'],
  }),
  sim_time_mail_reply: (fields) => ({
    title: `${fields.any('agentName', '你的好友')}寄来一封回信`,
    message: `${fields.any('subject', '时光来信')} · 点击拆信`,
    icon: 'markunread_mailbox',
    imageUrl: fields.picture('agentAvatarUrl'),
    opens: letterPage(fields),
  }),
  sim_time_mail_waiting_energy: (fields) => ({
    title: '回信暂未抵达',
    message: fields.text('content', '这是旧任务状态，寄信邮资不会重复扣除，可稍后免费重试'),
    icon: 'hourglass_top',
    opens: letterPage(fields),
  }),
  sim_time_mail_failed: (fields) => ({
    title: '回信这次没有抵达',
    message: fields.text('content', '寄信邮资不会重复扣除，可以稍后免费重试'),
    icon: 'error_outline',
    opens: letterPage(fields),
  }),
  like: ({ text, any }) => ({
    title: `${any('user_name', '有人')} 赞了你`,
    message: text('content', '你的内容收到了一个赞 ❤️'),
    icon: 'favorite',
  }),
  follow: ({ text, any }) => ({
    title: `${any('user_name', '有人')} 关注了你`,
    message: text('content', '有人关注了你'),
    icon: 'person',
  }),
  comment: ({ text, any, picture }) => ({
    title: `${any('user_name', '有人')} 评论了你`,
    message: text('content'),
    icon: 'sms',
    imageUrl: picture('avatar'),
  }),
  energy_reward: ({ text }) => ({
    title: text('title', '能量奖励'),
    message: text('content', '你获得了能量奖励'),
    icon: 'bolt',
  }),
  image_generation_completed: ({ text, picture }) => ({
    title: '形象生成完成',
    message: text('content', '新的形象已经可以使用'),
    icon: 'image',
    imageUrl: picture('imageUrl'),
    opens: ['/imageTasks', 0],
  }),
  image_generation_failed: ({ text }) => ({
    title: '形象生成失败',
    message: text('content', '生成失败，能量已退回'),
    icon: 'error_outline',
    opens: ['/imageTasks', 0],
  }),
  phone_inspection_completed: (fields) => ({
    title: fields.text('title', '手机快照生成完成'),
    message: `${fields.any('content', '新的手机快照已经可以查看')} · 点击查看`,
    icon: 'phone_iphone',
    imageUrl: fields.picture('avatarUrl'),
    opens: ['/phoneInspection', resultOf(fields)],
  }),
  phone_inspection_failed: ({ text, any }) => ({
    title: text('title', '手机快照生成失败'),
    message: `${any('content', '生成失败，能量已自动退回')} · 点击查看档案`,
    icon: 'error_outline',
    opens: ['/generationArchive'],
  }),
  character_insight_completed: (fields) => {
    const feature = fields.any('featureType', 'IMPRESSION')
    const [noun, icon] = WRITTEN[readInsightFeature(feature)]
    return {
      title: fields.text('title', `${noun}生成完成`),
      message: `${fields.any('content', '内容已经可以查看')} · 点击查看`,
      icon,
      imageUrl: fields.picture('avatarUrl'),
      opens: ['/characterInsight', { ...resultOf(fields), feature_type: feature }],
    }
  },
  character_insight_failed: ({ text, any }) => ({
    title: text('title', '后台生成失败'),
    message: `${any('content', '生成失败，本次消耗已自动返还')} · 点击查看档案`,
    icon: 'error_outline',
    opens: ['/generationArchive'],
  }),
}

/** These notices say that the user has got energy, or has got it back. */
const PAID = new Set([
  'energy_reward',
  'image_generation_failed',
  'phone_inspection_failed',
  'character_insight_failed',
])

const otherBanner = ({ text }: Fields): PushBanner => ({
  title: text('title', '通知'),
  message: text('content'),
  icon: 'notifications_active',
})

/** After these notices, the numbers of unread messages and notices are loaded again. */
const COUNTED = new Set([
  'chat_message',
  'system_notice',
  'normal_notice',
  'urgent_notice',
  'sim_date_offer',
  'sim_date_reminder',
  'deziv_proactive_message',
  'energy_reward',
  'like',
  'comment',
  'follow',
])

/** Handles one message of the push socket. A broken one is logged and ignored. */
export function dispatchPushNotice(text: string, tools: PushNoticesTools) {
  try {
    const notice = asJsonObject(parseJson(text))
    if (!notice) throw new TypeError('a notice is an object')
    const fields = readerOf(notice)
    const kind = fields.text('type')
    // only the type is logged, because the rest may contain private messages
    console.debug('[WS通知]', kind)
    if (COUNTED.has(kind)) tools.refreshCounts()
    if (PAID.has(kind) || fields.any('noticeType') === 'gift_share') tools.refreshEnergy()

    if (kind === 'deziv_proactive_message') return tools.queueProactiveNotice(parseProactiveNotice(notice))
    if (kind === 'urgent_notice') return tools.queueUrgentNotice(parseUrgentNotice(notice))
    if (kind === 'chat_message') {
      const agentId = fields.id('model_id')
      // open chats load the message, even under another page; only the chat on top needs no banner
      if (agentId) tools.announceChatMessage(agentId)
      if (tools.isChatOpen(agentId)) return
    }
    const makeBanner = Object.hasOwn(bannerOf, kind) ? bannerOf[kind] : undefined
    if (makeBanner) return tools.showBanner(makeBanner(fields))
    if (!isAbsent(notice.title) || !isAbsent(notice.content)) tools.showBanner(otherBanner(fields))
  } catch (error) {
    // the message of a `SyntaxError` quotes the text, which may be private
    console.debug('[WS通知] 解析消息失败:', error instanceof SyntaxError ? error.name : error)
  }
}
