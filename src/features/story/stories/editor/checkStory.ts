/*
 * Decides whether a draft can be saved or published, and names the first obstacle with its tab and
 * a text for the author. Saving only needs the length limits and the chapter titles to be right.
 * Publishing goes on to the pictures, the least lengths, the cast, the plot and the opening lines,
 * in this order. Lengths are counted in graphemes, so a combined emoji is one character.
 */
import { countGraphemes } from '@/ui/text/graphemes'
import type { ChapterEntry, StoryDraft } from './storyDraft'

/** Leaves out chapters that were added but never filled in. */
export const nonBlankChapters = (chapters: readonly ChapterEntry[]): ChapterEntry[] =>
  chapters.filter(({ title, goal }) => (title + goal).trim() !== '')

/** Why a story can't be saved or published. `part` is the tab with the field that must be changed. */
export interface StoryFault {
  readonly part: '信息' | '玩法' | '视觉' | '角色' | '开场'
  readonly text: string
}

const faultIn = (part: StoryFault['part'], text: string): StoryFault => ({ part, text })

/**
 * The limit itself is allowed: with a limit of 100, a text of 100 passes and one of 101 doesn't.
 */
const isLong = (text: string, most: number) => countGraphemes(text) > most
/**
 * Trims first, so a text can't reach the least length with spaces around it.
 */
const isShort = (text: string, least: number) => countGraphemes(text.trim()) < least

/**
 * Title, introduction and scene setting are measured without the spaces around them, the other
 * texts as they were typed.
 */
function checkLengths({ title, introduction, sceneSetting, cast, playerRole, ...rest }: StoryDraft) {
  if (isLong(title.trim(), 100)) return faultIn('信息', '故事标题不能超过 100 字')
  if (isLong(introduction.trim(), 5000)) return faultIn('信息', '故事介绍不能超过 5000 字')
  if (isLong(sceneSetting.trim(), 4000)) return faultIn('信息', '场景设定不能超过 4000 字')
  if (cast.some(({ role }) => isLong(role, 3000))) return faultIn('角色', '单个角色的故事设定不能超过 3000 字')
  if (cast.some(({ secret }) => isLong(secret, 900))) return faultIn('角色', '单个角色的私人秘密不能超过 900 字')
  if (isLong(playerRole, 800)) return faultIn('玩法', '玩家身份不能超过 800 字')
  if (isLong(rest.directorRules, 3500)) return faultIn('玩法', '推进规则与关键事件不能超过 3500 字')
  if (rest.openingLines.some(({ content }) => isLong(content, 4000)))
    return faultIn('开场', '单条开场对白不能超过 4000 字')
  // open stories keep their chapters, but the editor doesn't show them
  const chapters = rest.storyType === 'PLOTTED' ? nonBlankChapters(rest.chapters) : []
  // The index counts only chapters that aren't blank. With a titled chapter, a blank one and one
  // that has just a goal, the message names chapter 2.
  const untitled = chapters.findIndex((chapter) => !chapter.title.trim())
  return untitled < 0 ? undefined : faultIn('玩法', `第 ${untitled + 1} 章请填写章节名`)
}

function checkCast({ cast }: StoryDraft) {
  if (cast.length === 0) return faultIn('角色', '发布前至少添加一位故事角色')
  for (const { isAgent, name, avatarUrl, persona } of cast) {
    // The avatar and persona of an agent aren't written in this editor, so only custom characters
    // are checked for them.
    if (isAgent) continue
    if (!avatarUrl.trim()) return faultIn('角色', `发布前请给「${name}」上传头像`)
    if (isShort(persona, 10)) return faultIn('角色', `「${name}」的人物设定至少写 10 个字`)
  }
  return undefined
}

function checkPlot({ storyType, chapters }: StoryDraft) {
  const written = nonBlankChapters(chapters)
  // A plot may be left out entirely, but once a chapter is written, there must be three.
  if (storyType !== 'PLOTTED' || written.length === 0) return undefined
  if (written.length < 3) return faultIn('玩法', '主线至少写 3 章，或者全部留空，让导演开局时按故事设定拟一份')
  // `checkLengths` has already refused written chapters without a title, so here only the goal can
  // be missing.
  const aimless = written.findIndex(({ goal }) => !goal.trim())
  return aimless < 0 ? undefined : faultIn('玩法', `第 ${aimless + 1} 章还没写「这一章要发生的事」`)
}

function checkOpenings({ openingLines, cast }: StoryDraft) {
  if (openingLines.length === 0) return faultIn('开场', '发布前至少添加一条开场对白')
  if (openingLines.some(({ content }) => !content.trim())) return faultIn('开场', '开场对白不能为空')
  // `customMember` marks its characters as publishable, so the names collected here are those of
  // agents that aren't public.
  const hidden = cast.filter(({ publishable }) => !publishable).map(({ name }) => name)
  return hidden.length > 0 ? faultIn('角色', `${hidden.join('、')} 尚未审核公开，暂时不能随故事发布`) : undefined
}

interface Pictures {
  readonly hasCover: boolean
  readonly hasBackground: boolean
}

/** Returns the first reason why a story can't be saved or published. A draft may be incomplete. */
export function validateStoryDraft(draft: StoryDraft, pictures: Pictures, publish: boolean): StoryFault | undefined {
  const fault = checkLengths(draft)
  // A draft ends here, with a length fault or with undefined. The checks below apply to publishing
  // only.
  if (fault || !publish) return fault
  if (!pictures.hasCover) return faultIn('视觉', '发布前请上传故事封面')
  if (!pictures.hasBackground) return faultIn('视觉', '发布前请上传故事背景')
  if (isShort(draft.title, 2)) return faultIn('信息', '发布前请填写故事标题')
  if (isShort(draft.introduction, 10)) return faultIn('信息', '故事介绍至少需要 10 个字')
  if (isShort(draft.sceneSetting, 10)) return faultIn('信息', '隐藏场景设定至少需要 10 个字')
  return checkCast(draft) ?? checkPlot(draft) ?? checkOpenings(draft)
}
