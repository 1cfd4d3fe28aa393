import { type JsonObject, readObjectList, readText } from '@/core/json'
import type { Story } from '../world/records'

export const NARRATOR = '__STORY_NARRATOR__'

const CHAPTERS = [
  { title: '来信', goal: '玩家读完那封没有署名的信，决定动身' },
  { title: '退潮', goal: '退潮之后露出的东西，证明有人说了谎' },
  { title: '点灯', goal: '玩家决定灯为谁而亮' },
]

/** A story as its author wrote it, in the words of the editor. Half of the sample stories have chapters. */
export function storyForm(story: Story): JsonObject {
  const isPlotted = Number(story.id) % 2 === 0
  return (
    story.form ?? {
      title: story.title,
      cover_url: story.coverUrl,
      background_url: story.coverUrl,
      background_music_id: '1',
      background_music_name: '潮汐',
      background_music_url: '/media/music/1.mp3',
      introduction: story.introduction,
      scene_setting: `${story.introduction}真相只有导演知道，直到玩家自己问起。`,
      story_type: isPlotted ? 'PLOTTED' : 'OPEN',
      player_role: '循着灯光来到这里的人',
      director_rules: '每一幕结尾留一个悬念；不替玩家做决定。',
      characters: story.agentIds.map((id) => ({ model_id: id, story_role: '', secret: '' })),
      chapters: isPlotted ? CHAPTERS : [],
      opening_messages: [
        { model_id: NARRATOR, content: story.introduction },
        { model_id: story.agentIds[0] ?? NARRATOR, content: '（抬起头）你来了。外面的风，比昨天又大了一点。' },
      ],
    }
  )
}

/** The chapters that players see; the narrator thinks of some when the author hasn't. */
export function chapterTitles(story: Story): string[] {
  const { story_type, chapters } = storyForm(story)
  if (story_type !== 'PLOTTED') return []
  const written = readObjectList(chapters, ({ title }) => readText(title))
  return written.length > 0 ? written : CHAPTERS.map(({ title }) => title)
}
