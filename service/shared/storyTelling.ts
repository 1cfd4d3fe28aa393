import { narrate, playRole } from '../words/scenes'
import { chanceOf } from '../world/chance'
import type { Plot } from '../world/plots'
import type { Cast } from './storyBook'

/** What a narrator knows of the story that is played. */
export interface Tale {
  readonly cast: readonly Cast[]
  readonly chapters: readonly { readonly title: string; readonly goal: string }[]
  /** Sample stories are written to their end; the others are made up from their chapters. */
  readonly plot?: Plot
}

/** What the player does. */
export interface Deed {
  readonly kind: string
  readonly content: string
  /** Who is to answer. */
  readonly target?: string
  /** The same deed gets the same answer. */
  readonly seed: string
  /** It was answered before, and the player wants to read it in another way. */
  readonly isRetold?: boolean
}

/** Where a story stands. */
export interface Place {
  /** How many scenes were answered. */
  readonly step: number
  readonly chapter: number
  readonly scene: string
  readonly summary: string
  readonly suggestions: readonly { readonly label: string; readonly text: string }[]
  /** By agent. */
  readonly affection: Readonly<Record<string, number>>
  readonly ending?: StoryEnd
}

export interface StoryEnd {
  readonly kind: string
  readonly title: string
  readonly summary: string
  readonly rating?: string
  readonly review?: string
}

export interface Telling {
  readonly told: string
  readonly speeches: readonly { readonly by: Cast; readonly says: string }[]
  readonly next: Place
}

const SCENES_PER_CHAPTER = 2
/** A stranger is far from being liked; somebody whom the story calls an acquaintance stands where those begin. */
const STRANGER = 15
const ACQUAINTANCE = 35
const CLOSE = 45

export const TWISTS: Record<string, { title: string; told: string }> = {
  visitor: { title: '意外来客', told: '脚步声由远及近。一个谁也没有等的人走了过来，看见你们，愣了一下。' },
  secret: { title: '秘密曝光', told: '一张纸从谁的口袋里滑了出来，上面写着一件谁也没有提过的事。' },
  crisis: { title: '突发危机', told: '忽然一声巨响，脚下跟着晃了晃。所有人都站了起来。' },
  weather: { title: '天色骤变', told: '风向变了。不过片刻，四周就暗了下来，像换了一个季节。' },
  misunderstanding: { title: '一场误会', told: '有句话被听成了另一个意思。空气里有什么东西，悄悄绷紧了。' },
  clue: { title: '神秘线索', told: '地上有什么东西亮了一下。捡起来一看，上面刻着今天的日期。' },
  timeskip: { title: '时光跳跃', told: '时间往前跳了一截。再回过神来，影子已经换了方向。' },
  confession: { title: '心里话', told: '沉默了很久以后，有人深吸了一口气，把藏着的话说了出来。' },
}

const HEARD = ['你的话说完，四周静了一小会儿。', '这句话落了下来，谁也没有打断。', '你说完，时间像是慢了半拍。']
const AGAIN = ['换个角度看，事情是这样的。', '再看得仔细一点。', '那一刻还有别的声音。']
const FREE_CHOICES = [
  { label: '追问', text: '你刚才那句话是什么意思？' },
  { label: '靠近一点', text: '（往前走了一步，压低声音）我们换个地方说。' },
  { label: '沉默', text: '（没有回答，等对方先开口）' },
]
const FIRST_CHOICES = [
  { label: '打个招呼', text: '（走近一步）你好。' },
  { label: '先看看四周', text: '（没有出声，先看了看四周）' },
]

/** Authors write goals for the narrator: "玩家找到那封信". */
const tellGoal = (goal: string) => goal && `${goal.replaceAll('玩家', '你').replace(/[。！？]$/, '')}。`

/** What the player has done, as the notes say it: "（推开门）" is a deed, the rest is said. */
export function noteDeed({ kind, content }: Pick<Deed, 'kind' | 'content'>): string {
  if (!['message', 'suggestion'].includes(kind)) return ''
  const said = content.replaceAll(/（[^（）]*）/g, '').trim()
  const text = [...(said || content.replaceAll(/[（）]/g, '').trim())]
  const short = text.length > 30 ? `${text.slice(0, 30).join('')}……` : text.join('')
  return said ? `你说：“${short}”` : `你${short.replace(/[。！？]$/, '')}。`
}

const lengthOf = ({ plot, chapters }: Tale) =>
  plot?.scenes.length ?? (chapters.length * SCENES_PER_CHAPTER || Number.POSITIVE_INFINITY)

const chapterAt = ({ plot, chapters }: Tale, step: number) =>
  plot
    ? (plot.scenes[step]?.chapter ?? plot.chapters.length)
    : Math.min(Math.floor(step / SCENES_PER_CHAPTER) + 1, Math.max(1, chapters.length))

export function beginTale({ cast, plot }: Tale, isKnown: (member: Cast) => boolean): Place {
  const opening = plot?.scenes[0]
  return {
    step: 0,
    chapter: 1,
    scene: opening?.place ?? '',
    summary: '',
    suggestions: opening?.choices ?? FIRST_CHOICES,
    affection: Object.fromEntries(cast.map((member) => [member.model_id, isKnown(member) ? ACQUAINTANCE : STRANGER])),
  }
}

/** To the last scene of its chapter. */
export function skipChapter(tale: Tale, place: Place): Place {
  let { step } = place
  while (step + 1 < lengthOf(tale) && chapterAt(tale, step + 1) === place.chapter) step++
  return { ...place, step }
}

/** Whoever answers comes a little closer to the player. */
function answer({ affection }: Place, { kind }: Deed, by: Cast | undefined) {
  const gain = kind === 'message' || kind === 'suggestion' ? 12 : 4
  return by ? { ...affection, [by.model_id]: Math.min((affection[by.model_id] ?? STRANGER) + gain, 100) } : affection
}

/** The next scene of what is written, or an ending: nothing when the player has turned to something else. */
function followPlot({ cast, plot }: Tale, before: Place, deed: Deed): Telling | undefined {
  const scene = plot?.scenes[before.step]
  if (!plot || !scene || before.ending || deed.kind === 'twist' || deed.kind === 'finale') return undefined
  const { pick } = chanceOf(deed.seed)
  const choice = scene.choices.findIndex(({ text }) => text === deed.content)
  const chosen = scene.choices[choice]?.deed
  const heard = `${chosen ?? (deed.kind === 'message' ? pick(HEARD) : '')}${deed.isRetold ? pick(AGAIN) : ''}`
  const next = { ...before, step: before.step + 1, summary: `${before.summary}${chosen ?? noteDeed(deed)}` }

  const coming = plot.scenes[next.step]
  if (!coming) {
    const { told, ...ending } = plot.endings[Math.max(choice, 0)] as Plot['endings'][number]
    return { told: `${heard}${told}`, speeches: [], next: { ...next, suggestions: [], ending } }
  }
  const speaker = cast.find(({ model_name }) => model_name === coming.speaker)
  if (deed.target && deed.target !== speaker?.model_id) return undefined
  return {
    told: `${heard}${coming.told}`,
    speeches: speaker ? [{ by: speaker, says: coming.says }] : [],
    next: {
      ...next,
      chapter: coming.chapter,
      scene: coming.place,
      suggestions: coming.choices,
      affection: answer(before, deed, speaker),
    },
  }
}

/** What nobody has written: other people's stories, what comes after an ending, and what players turn to. */
function improvise(tale: Tale, before: Place, deed: Deed): Telling {
  const { cast, chapters, plot } = tale
  const { pick } = chanceOf(deed.seed)
  const first = cast.find(({ model_id }) => model_id === deed.target) ?? (cast.length > 0 ? pick(cast) : undefined)
  const second = deed.kind === 'continue' ? cast.find((member) => member !== first) : undefined
  const affection = answer(before, deed, first)

  const twist = deed.kind === 'twist' && Object.values(TWISTS).find(({ title }) => deed.content.includes(title))
  // a plot waits meanwhile
  const step = plot || twist || before.ending ? before.step : before.step + 1
  const isOver = !before.ending && (deed.kind === 'finale' || step >= lengthOf(tale))
  const isChapterOver = step > before.step && step % SCENES_PER_CHAPTER === 0
  const goal = isChapterOver ? tellGoal(chapters[before.chapter - 1]?.goal ?? '') : ''
  return {
    told: `${twist ? twist.told : narrate(deed.seed)}${goal}`,
    speeches: [first, second].flatMap((by, place) =>
      by ? [{ by, says: playRole(`${deed.seed}${place + 1}`, deed.content) }] : [],
    ),
    next: {
      ...before,
      step,
      chapter: step > before.step ? chapterAt(tale, step) : before.chapter,
      summary: `${before.summary}${twist ? twist.told : noteDeed(deed)}${goal}`,
      suggestions: isOver ? [] : plot && !before.ending ? before.suggestions : FREE_CHOICES,
      affection,
      ending: isOver ? endFreely(goal, first, affection) : before.ending,
    },
  }
}

function endFreely(goal: string, by: Cast | undefined, affection: Place['affection']): StoryEnd {
  const isClose = by !== undefined && (affection[by.model_id] ?? 0) >= CLOSE
  return {
    kind: isClose ? 'HAPPY' : 'OPEN',
    title: isClose ? '一起走到最后' : '故事停在这里',
    summary: `${goal}${by ? `${by.model_name}陪你走到了最后一页。` : '后来的事，留给下一次。'}`,
  }
}

/** What a turn tells, and where the story stands then. */
export const tellOn = (tale: Tale, before: Place, deed: Deed): Telling =>
  followPlot(tale, before, deed) ?? improvise(tale, before, deed)
