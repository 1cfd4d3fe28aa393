import { type JsonObject, readObjectList, readText } from '@/core/json'
import { NARRATOR } from '../world/plots'
import type { Story } from '../world/records'

/** The chapters of a story with a plot, if its author has written none. */
const CHAPTERS = ['开端', '变故', '抉择'].map((title) => ({ title, goal: '' }))

/** A sample story in the format of the editor. */
function writeForm({ title, introduction, coverUrl, agentIds, plot }: Story, nameOf: (agentId: string) => string) {
  const opening = plot?.scenes[0]
  const speaker = agentIds.find((id) => nameOf(id) === opening?.speaker)
  return {
    title,
    cover_url: coverUrl,
    background_url: coverUrl,
    background_music_id: '2',
    background_music_name: '夜航',
    background_music_url: '/media/music/2.mp3',
    introduction,
    scene_setting: `${introduction}真相只有导演知道，直到玩家自己问起。`,
    story_type: plot?.chapters.length ? 'PLOTTED' : 'OPEN',
    player_role: plot?.playerRole,
    director_rules: '每一幕结尾留一个悬念；不替玩家做决定。',
    characters: agentIds.map((id) => ({ model_id: id, story_role: plot?.relations[nameOf(id)] ?? '', secret: '' })),
    chapters: plot?.chapters ?? [],
    opening_messages: [
      { model_id: NARRATOR, content: opening?.told ?? introduction },
      ...(opening && speaker ? [{ model_id: speaker, content: opening.says }] : []),
    ],
  }
}

/** What the editor shows for a story. */
export const storyForm = (story: Story, agents: ReadonlyMap<string, { name: string }>): JsonObject =>
  story.form ?? writeForm(story, (id) => agents.get(id)?.name ?? '')

/** Whether two versions have the same characters, goals and first lines. Then the plot of one also fits the other. */
export function tellsTheSame(one: JsonObject, other: JsonObject): boolean {
  const outline = (form: JsonObject) => [
    readObjectList(form.characters, ({ model_id }) => model_id),
    readObjectList(form.opening_messages, ({ content }) => content),
    chaptersIn(form).map(({ goal }) => goal),
  ]
  return JSON.stringify(outline(one)) === JSON.stringify(outline(other))
}

/** Returns what a story still needs before its author can publish it. */
export function missingIn(form: JsonObject): string | undefined {
  if (!form.cover_url || !form.background_url) return '封面和背景'
  if (readText(form.introduction).length < 10) return '故事介绍'
  const members = readObjectList(form.characters, (member) => member)
  if (members.length === 0) return '故事角色'
  const faceless = members.find(({ custom, avatar_url }) => custom === true && !avatar_url)
  if (faceless) return `「${readText(faceless.name)}」的头像`
  return readObjectList(form.opening_messages, (line) => line).length === 0 ? '开场对白' : undefined
}

/** Open stories have no chapters. */
export function chaptersIn({ story_type, chapters }: JsonObject): { title: string; goal: string }[] {
  if (story_type !== 'PLOTTED') return []
  const written = readObjectList(chapters, ({ title, goal }) => ({ title: readText(title), goal: readText(goal) }))
  return written.length > 0 ? written : CHAPTERS
}
