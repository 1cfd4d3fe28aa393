import { type JsonObject, textOf } from '@/core/json'
import { type AppLocation, router } from '@/core/router'
import { isWebAddress, openWebPage } from '@/shared/webPage'

/** What a banner or a notice opens. */
export interface NoticeJump {
  readonly kind: 'url' | 'route' | 'agent' | 'none'
  readonly value: string
}

/** The pages that banners and notices can open. The names are meant for the people who write these, and for screen readers. */
const ROUTES = {
  '/userGuide': '功能指南',
  '/newcomerGuide': '新手入门（三步开始）',
  '/featureWishes': '功能许愿池',
  '/energyPage': '能量中心（签到 / 任务 / 兑换）',
  '/recharge': '充值',
  '/userGuide?tab=pricing': '收费说明',
  '/rank': '排行榜',
  '/stories': '故事模式',
  '/stories/mine': '我的故事',
  '/stories/editor': '创建故事',
  '/createAgent': '创建智能体',
  '/createImage': 'AI 创建形象',
  '/creatorVideo': '创作动态图片',
  '/creatorCenter': '创作者中心',
  '/creatorRewards': '创作者奖励',
  '/agentAuthoringGuide': '进阶玩法教程',
  '/equipmentCenter': '装扮中心',
  '/avatarFrameCenter': '头像框',
  '/chatBubbleCenter': '聊天气泡',
  '/titleCenter': '称号管理',
  '/store': '商店',
  '/searchPage': '搜索',
  '/createPost': '发帖',
  '/systemMessage': '系统消息',
  '/simPhone': 'vu（手机桌面）',
  '/simGomokuCenter': '微聊游戏中心',
} satisfies { [Location in AppLocation]?: string }

const KINDS: Readonly<Record<string, NoticeJump['kind']>> = { URL: 'url', ROUTE: 'route', AGENT: 'agent' }

/** `carrier` is the record of a notice or banner. */
export function parseNoticeJump(carrier: JsonObject): NoticeJump {
  const kind = textOf(carrier.jump_type ?? carrier.jumpType).trim()
  return {
    kind: KINDS[kind.toUpperCase()] ?? 'none',
    value: textOf(carrier.jump_value ?? carrier.jumpValue).trim(),
  }
}

/** Whether this version of the app can open the target. If not, there is no button for it. */
export function isJumpUsable({ kind, value }: NoticeJump): boolean {
  if (kind === 'url') return isWebAddress(value)
  return kind === 'route' ? Object.hasOwn(ROUTES, value) : kind === 'agent' && value !== ''
}

/** What the target is called, for pictures that lead there. */
export const nameOfJump = ({ kind, value }: NoticeJump): string =>
  kind === 'route' ? ROUTES[value as keyof typeof ROUTES] : { url: '活动页面', agent: '智能体主页', none: '横幅' }[kind]

export async function openJumpLink(jump: NoticeJump): Promise<void> {
  if (!isJumpUsable(jump)) return
  if (jump.kind === 'url') await openWebPage(jump.value)
  else if (jump.kind === 'route') await router.push(jump.value as keyof typeof ROUTES)
  else await router.push('/modelInfo', jump.value)
}
