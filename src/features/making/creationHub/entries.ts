import type { AppLocation, AppTarget } from '@/core/router'
import type { IconName } from '@/ui/Icon'

/** Something that users can create. */
export interface CreationEntry {
  readonly title: string
  readonly label: string
  readonly description: string
  readonly icon: IconName
  readonly gradient: string
  readonly route: AppLocation
}

/** Shown as a large card. */
export const featuredEntry: CreationEntry = {
  title: '创建智能体',
  label: 'Chat Agent',
  description: '构建自然流畅的对话智能体，配置性格、知识与能力边界',
  icon: 'smart_toy',
  gradient: 'linear-gradient(135deg, #a493ff, var(--accent-deep))',
  route: '/createAgent',
}

export const furtherEntries: readonly CreationEntry[] = [
  {
    title: 'AI 创建形象',
    label: 'AI Portrait',
    description: '一句话描述 TA 的样子，AI 画出角色立绘；选个画风、点个灵感就能出图',
    icon: 'brush',
    gradient: 'linear-gradient(135deg, #ff9ec2, #e05a94)',
    route: '/createImage',
  },
  {
    title: '创作动态图片',
    label: 'Animated Image',
    description: '让角色图动起来：眨眼、微笑、发丝飘动，可以直接用作智能体形象',
    icon: 'animation',
    gradient: 'linear-gradient(135deg, #6fe0d0, #2e9fb8)',
    route: '/creatorVideo',
  },
  {
    title: '创建故事',
    label: 'Interactive Story',
    description: '组织多位智能体、开场对白与隐藏场景，创作可持续推进的互动故事',
    icon: 'auto_stories',
    gradient: 'linear-gradient(135deg, #f6cd7c, #d98a3d)',
    route: '/stories/editor',
  },
]

export interface MoreTool {
  readonly label: string
  readonly description: string
  readonly icon: IconName
  readonly opens: AppTarget
}

export const moreTools: readonly MoreTool[] = [
  { label: '形象记录', description: '生成的形象都在这', icon: 'photo_library', opens: ['/imageTasks', 0] },
  { label: '我的动态图', description: '进度与成品', icon: 'movie', opens: ['/creatorVideo'] },
  { label: '草稿箱', description: '继续没写完的智能体', icon: 'drafts', opens: ['/draftPage'] },
  { label: '素材库', description: '形象图与动态图', icon: 'perm_media', opens: ['/suPage', 0] },
]
