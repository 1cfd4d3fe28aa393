import { pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, readInt, readObjectList, readText, readTextList, readTime } from '@/core/json'
import { requireId } from '@/core/requireId'
import { type PaidTaskRecord, readTaskStatus } from '@/shared/paidTasks'
import type { InsightFeature } from '@/shared/records/kinds'
import type { IconName } from '@/ui/Icon'

interface FeatureWords {
  /** The service's name for it. */
  readonly wire: string
  readonly title: string
  readonly noun: string
  /** The number of lines that the chat must have. */
  readonly lines: number
  readonly introduction: string
  readonly picture: string
  readonly icon: IconName
}

export const FEATURE_WORDS: Record<InsightFeature, FeatureWords> = {
  impression: {
    wire: 'IMPRESSION',
    title: '查看印象',
    noun: '印象',
    lines: 30,
    introduction: '有些判断，从来没有在聊天里说出口。',
    picture: 'assets/images/features/character-impression-pink-v3.png',
    icon: 'psychology',
  },
  diary: {
    wire: 'DIARY',
    title: '查看日记本',
    noun: '日记本',
    lines: 30,
    introduction: '不是一篇摘要，而是一册属于角色自己的私密记录。',
    picture: 'assets/images/features/character-diary-pink-v3.png',
    icon: 'menu_book',
  },
  conversationStory: {
    wire: 'CONVERSATION_STORY',
    title: '对话转故事',
    noun: '对话故事',
    lines: 50,
    introduction: '把你们真正聊过的片段，写成一段可以沉浸阅读的长篇故事。',
    picture: 'assets/images/features/conversation-story-pink-v1.png',
    icon: 'auto_stories',
  },
}

/** The task of writing a piece about the user and an agent. */
export interface InsightTask extends PaidTaskRecord {
  readonly resultId: string
  readonly errorMessage: string
  readonly progressNote: string
  readonly createTime: Date
}

export const readInsightTask = (object: JsonObject): InsightTask => ({
  id: requireId(object.id, '服务器未返回后台任务'),
  // an unknown status means neither a running task nor a finished piece
  status: readTaskStatus(readText(object.status), 'cancelled'),
  energyCost: readInt(object.energyCost ?? object.energy_cost),
  resultId: pickTextOr(object, ['resultId', 'result_id']),
  errorMessage: pickTextOr(object, ['errorMessage', 'error_message']),
  progressNote: pickTextOr(object, ['progressNote', 'progress_note']),
  createTime: readTime(object.createTime ?? object.create_time) ?? new Date(),
})

export const insightFailureText = (feature: InsightFeature, { errorMessage }: InsightTask): string =>
  errorMessage || `${FEATURE_WORDS[feature].noun}生成失败，请稍后重试`

export interface DiaryPage {
  readonly date: string
  readonly title: string
  readonly mood: string
  readonly weather: string
  readonly body: string
  readonly privateNote: string
  readonly theme: string
}

/** One record for all three kinds. Fields that a kind doesn't have are empty. */
export interface InsightContent {
  readonly headline: string
  readonly summary: string
  readonly relationshipStage: string
  readonly sections: readonly { readonly title: string; readonly content: string }[]
  readonly rememberedMoments: readonly string[]
  readonly unsaidWords: string
  readonly pages: readonly DiaryPage[]
  readonly afterword: string
}

export interface InsightResult {
  readonly id: string
  readonly agentName: string
  readonly avatarUrl: string
  readonly energyCost: number
  readonly createdAt: Date
  readonly content: InsightContent
}

const readDiaryPage = (object: JsonObject): DiaryPage => ({
  date: readText(object.date),
  title: readText(object.title),
  mood: readText(object.mood),
  weather: readText(object.weather),
  body: readText(object.body),
  privateNote: pickTextOr(object, ['privateNote', 'private_note']),
  theme: pickTextOr(object, ['themeKey', 'theme_key']),
})

const readContent = (object: JsonObject): InsightContent => ({
  headline: readText(object.headline),
  summary: readText(object.summary),
  relationshipStage: pickTextOr(object, ['relationshipStage', 'relationship_stage']),
  sections: readObjectList(object.sections, ({ title, content }) => ({
    title: readText(title),
    content: readText(content),
  })),
  rememberedMoments: readTextList(object.rememberedMoments),
  unsaidWords: pickTextOr(object, ['unsaidWords', 'unsaid_words']),
  pages: readObjectList(object.entries, readDiaryPage),
  afterword: readText(object.afterword),
})

export const readInsightResult = (object: JsonObject): InsightResult => ({
  id: readText(object.id),
  agentName: pickTextOr(object, ['modelName', 'model_name']),
  avatarUrl: pickTextOr(object, ['avatarUrl', 'avatar_url']),
  energyCost: readInt(object.energyCost ?? object.energy_cost),
  createdAt: readTime(object.createdAt ?? object.created_at) ?? new Date(),
  content: readContent(asJsonObject(object.content) ?? {}),
})

/** Joins the story into one text, because its sections are shown without titles. */
export function joinStory({ sections, summary, afterword }: InsightContent): string {
  const join = (texts: readonly string[]) =>
    texts
      .map((text) => text.trim())
      .filter(Boolean)
      .join('\n\n')
  return join(sections.map(({ content }) => content)) || join([summary, afterword])
}
