/*
 * Holds the wording and accent colours that differ between group cards and game cards, keyed by
 * the card's kind. Both entries build their face texts from the shared `FACE` and add a name hint
 * of their own. Because the table is a `Record` over `PlayCardKind`, a new kind doesn't compile
 * until it has a full set of texts.
 */
import type { StoryCharacterSheetTexts } from '@/features/story/stories'
import type { EditorSection } from '@/ui/form/FormSectionList'
import type { FaceTexts } from '../editor/CardFaceSection'
import type { PlayCardKind } from './playCard'

interface SceneField {
  readonly label: string
  readonly hint: string
}

interface PlayCardTexts {
  readonly kind: string
  readonly tag: string
  /**
   * A CSS colour. Each entry repeats it as the `accent` of its `sheet`, so the character sheet
   * matches the card; change both together.
   */
  readonly accent: string
  readonly face: FaceTexts
  readonly sceneSection: Pick<EditorSection, 'tabLabel' | 'title' | 'description'>
  readonly scene: SceneField
  readonly roleHint: string
  readonly castSection: Pick<EditorSection, 'tabLabel' | 'title' | 'description'>
  readonly addCharacter: string
  readonly sheet: StoryCharacterSheetTexts
  readonly aiDescription: string
  readonly aiHint: string
}

/**
 * The face texts that both kinds share. `nameHint` is left out because its example depends on the
 * kind, so each entry adds it after the spread.
 */
const FACE = {
  avatar: '卡片头像',
  background: '背景图',
  emptyBackground: '竖版背景',
  backgroundHint: '可选：竖版 9:16，进入卡片后铺满聊天页；不传就用头像垫底',
  nameLabel: '卡片名字',
  introductionHint: '讲清楚有哪些人、玩什么，玩家在详情页会看到',
  mottoHint: '可选：一句话吸引玩家，不填就用简介开头',
  key: 'card',
}

/**
 * The character counts in the texts, 2 to 5 for a group and at most 5 for a game, are plain
 * wording. Nothing here enforces them, so they must be changed along with the limits themselves.
 */
export const playCardTexts: Record<PlayCardKind, PlayCardTexts> = {
  GROUP: {
    kind: '多人卡',
    tag: '多角色同场互动',
    accent: 'var(--mint)',
    face: { ...FACE, nameHint: '比如：合租屋的日常' },
    sceneSection: { tabLabel: '场景', title: '场景设定', description: '大家在哪、是什么关系、平时会发生什么' },
    scene: { label: '场景设定', hint: '在哪里、大家是什么关系、日常会发生哪些事' },
    roleHint: '可选：比如「刚搬进来的新室友」',
    castSection: {
      tabLabel: '角色',
      title: '角色',
      description: '2～5 位，他们会在同一个场景里和你、也和彼此互动',
    },
    addCharacter: '给每个角色写好性格和说话方式，他们会互相接话',
    sheet: {
      createTitle: '添加角色',
      editTitle: '编辑角色',
      subtitle: '角色只属于这张卡片，不用先去创建智能体',
      createAction: '加入卡片',
      introductionHint: '玩家在卡片详情里看到的一两句介绍，比如：嘴硬心软的设计师室友',
      roleLabel: '和玩家的关系',
      roleHint: '比如：住在隔壁屋的室友，比玩家早搬来一年',
      moreToggle: '更多设定：和玩家的关系、私人秘密',
      accent: 'var(--mint)',
    },
    aiDescription: '一句话说出你想要的场景，AI 先拟好角色和开场，你再慢慢改',
    aiHint: '比如：合租屋里三个性格迥异的室友',
  },
  GAME: {
    kind: '玩法卡',
    tag: '回合制 · 数值 · 结局',
    accent: 'var(--gold)',
    face: { ...FACE, nameHint: '比如：人生模拟器' },
    sceneSection: {
      tabLabel: '世界',
      title: '世界与规则',
      description: '这个游戏发生在哪里、玩家要面对什么',
    },
    scene: { label: '游戏设定', hint: '世界观、时代背景、玩家的处境和目标、有哪些规则' },
    roleHint: '可选：比如「刚入职的产品实习生」',
    castSection: {
      tabLabel: '人物',
      title: '登场人物',
      description: '可选，最多 5 位：游戏里会出场的关键人物',
    },
    addCharacter: '比如上司、对手、家人：会在游戏里出场、推动剧情',
    sheet: {
      createTitle: '添加登场人物',
      editTitle: '编辑登场人物',
      subtitle: '人物只属于这张卡片，会在游戏里出场、推动剧情',
      createAction: '加入卡片',
      introductionHint: '玩家在卡片详情里看到的一两句介绍，比如：雷厉风行的直属主管',
      roleLabel: '在游戏里的作用',
      roleHint: '比如：决定玩家能不能转正的人，会在关键回合出现',
      moreToggle: '更多设定：在游戏里的作用、私人秘密',
      accent: 'var(--gold)',
    },
    aiDescription: '一句话说出你想玩什么，AI 先拟好世界、数值、结局和开局，你再慢慢改',
    aiHint: '比如：模拟人生，从 1995 年的小县城开始',
  },
}
