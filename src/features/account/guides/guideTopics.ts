/*
 * Holds the fixed content of the feature guide: the topics with their steps, and the short path
 * for a first visit. The order of the arrays is the order on the screen, and the numbers shown
 * there are counted from it.
 */
import type { AppLocation } from '@/core/router'
import type { IconName } from '@/ui/Icon'

export interface GuideTopic {
  readonly icon: IconName
  /**
   * Passed to the tile of the icon; it doesn't colour the text.
   */
  readonly color: string
  /**
   * Must be unique, since it is also the React key and the name under which an expanded topic is
   * remembered. Changing it changes the test id of the tile as well.
   */
  readonly title: string
  readonly summary: string
  /**
   * Shown as a numbered list, so the texts carry no numbers themselves. They also serve as keys
   * and must differ within a topic.
   */
  readonly steps: readonly string[]
  /**
   * A button below the steps that opens `location`. Without it the topic ends with its last step,
   * as the first two do.
   */
  readonly action?: { readonly label: string; readonly icon: IconName; readonly location: AppLocation }
}

/**
 * The texts state rules and limits in words, such as the 200 characters for chat constraints.
 * Nothing here is computed, so they have to be edited by hand when such a rule changes. Current
 * prices aren't written here; the last topic refers to the price tab for them.
 */
export const GUIDE_TOPICS: readonly GuideTopic[] = [
  {
    icon: 'explore_outlined',
    color: '#57d6b1',
    title: '广场与智能体',
    summary: '搜索、筛选、查看详情并开始互动',
    steps: [
      '在广场使用搜索和分类找到感兴趣的智能体；精选列表会持续加载更多内容。',
      '点击智能体卡片进入信息页，先查看介绍、设定和精选照片，再决定是否开始聊天。',
      '喜欢的智能体可以加入“我的喜欢”，之后在“我的”页面快速找回。',
    ],
  },
  {
    icon: 'chat_bubble_outline',
    color: '#ff7e86',
    title: '普通聊天',
    summary: '选模型、对话约束和查手机',
    steps: [
      '进入聊天后，在右侧模型入口选择回复模型；不同模型的单条价格会直接显示。',
      '侧边栏可切换流式输出；部分模型还能开启深度思考，费用高于普通回复。',
      '对话约束最多 200 字，可设置语气、边界与互动偏好，并在后续回复中生效。',
      '底部工具可使用灵感、重说、查手机和语音通话；执行收费操作前会显示价格或余额要求。',
      '语音播放和通话要求智能体已配置音色；没有音色时功能会给出提示，不会开始调用。',
    ],
  },
  {
    icon: 'draw_outlined',
    color: '#ffc66d',
    title: '创建智能体',
    summary: '从草稿、形象到发布审核',
    steps: [
      '进入创作中心，新建智能体或继续编辑草稿。',
      '依次完善名称、介绍、人设、形象和语音；形象支持按要求裁剪，也可以提交生成任务。',
      '公开智能体提交后需要审核；私密智能体不会出现在发现列表，但作者自己仍可使用。',
      '发布后可在创作中心查看状态、继续编辑和管理自己的智能体。',
    ],
    action: { label: '打开创作中心', icon: 'draw_outlined', location: '/creatorCenter' },
  },
  {
    icon: 'phone_iphone',
    color: '#67b7f7',
    title: '澜汀微聊',
    summary: '独立的消息、联系人、电话和短信系统',
    steps: [
      '进入澜汀微聊后，通过“发现有趣的人”建立连接；自己创建的智能体可以直接使用。',
      '建立连接后，智能体才会出现在消息和联系人中，也才能拨号或发送短信。',
      '单聊、群聊和短信按实际回复收费；电话接通后消耗语音卡时长。',
      '智能体手机号用于电话和短信。通常需要在聊天中了解号码，再进行拨号。',
    ],
    action: { label: '进入澜汀微聊', icon: 'phone_iphone', location: '/simPhone' },
  },
  {
    icon: 'person_outline',
    color: '#b39cff',
    title: '人设与记忆',
    summary: '让智能体正确认识你',
    steps: [
      '在“我的 - 全局人设”填写姓名、性别和背景，作为所有智能体认识你的默认信息。',
      '需要特殊关系时，可在单个智能体的聊天设置中填写专属用户设定。',
      '专属设定优先于全局人设，并会用于单聊、群聊、短信和澜汀语音互动。',
      '普通聊天会携带已有上下文；重新开始或删除记录后，后续回复不再读取被删除的聊天内容。',
    ],
    action: { label: '设置全局人设', icon: 'person_outline', location: '/globalSetting' },
  },
  {
    icon: 'account_balance_wallet_outlined',
    color: '#57d6b1',
    title: '余额与商店',
    summary: '能量、铜币和语音时长分别有什么用',
    steps: [
      '能量用于模型回复、生成形象、查手机和语音生成等 AI 功能。',
      '铜币用于购买商店商品；当前语音卡购买后会增加可通话时长。',
      '电话只在接通后按秒扣除语音时长；等待接通、空号或失败不会消耗已购时长。',
      '可在本页“收费说明”查看实时价格；余额不足时系统会阻止任务并提示补充余额。',
    ],
    action: { label: '查看商店', icon: 'storefront_outlined', location: '/store' },
  },
]

/**
 * Numbered by position, with an arrow before each step but the first. The label is the React key,
 * and the colour reaches the stylesheet as `--tone`.
 */
export const FIRST_STEPS = [
  { label: '广场挑选', color: '#57d6b1' },
  { label: '查看信息', color: '#ffc66d' },
  { label: '开始聊天', color: '#ff7e86' },
] as const
