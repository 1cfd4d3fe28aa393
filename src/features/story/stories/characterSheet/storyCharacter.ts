import { newRequestId } from '@/core/api'

/** A character that only exists in one story or card. */
export interface StoryCustomCharacter {
  readonly id: string
  readonly name: string
  readonly avatarUrl: string
  /** Empty if it isn't set. */
  readonly sex: string
  /** The character's personality. Only the AI sees it. */
  readonly persona: string
  /** A short introduction for players. */
  readonly introduction: string
  /** The character's role in this story. */
  readonly role: string
  readonly secret: string
}

export const newStoryCharacter = (): StoryCustomCharacter => ({
  id: `storychar-${newRequestId()}`,
  name: '',
  avatarUrl: '',
  sex: '',
  persona: '',
  introduction: '',
  role: '',
  secret: '',
})

/** The texts of the sheet, which differ between stories and cards. */
export interface StoryCharacterSheetTexts {
  readonly createTitle: string
  readonly editTitle: string
  readonly subtitle: string
  readonly createAction: string
  readonly introductionHint: string
  readonly roleLabel: string
  readonly roleHint: string
  readonly moreToggle: string
  readonly accent?: string
}

export const STORY_TEXTS: StoryCharacterSheetTexts = {
  createTitle: '新建故事角色',
  editTitle: '编辑故事角色',
  subtitle: '这个角色只存在于这个故事里，不用先去创建智能体',
  createAction: '加入故事',
  introductionHint: '玩家在故事详情页看到的一两句介绍，比如：嘴硬心软的学生会会长',
  roleLabel: '在本故事中的身份',
  roleHint: '比如：玩家的直属学长，负责这次的新生接待',
  moreToggle: '更多设定：在本故事中的身份、私人秘密',
}
