import { answerCrisis } from '../words/grave'
import { type Described, playRole } from '../words/roles'
import { isQuestion, sentencesOf } from '../words/sentences'
import { chooseFresh } from '../words/speak'
import { chanceOf, takeTurn } from '../world/chance'
import type { Plot, Scene } from '../world/plots'
import type { Play } from '../world/sampleGames'
import { narrate } from './narrator'
import { AFTERWARDS, AGAIN, ALONE, HEARD, LAST_PAGE, offerChoices, offerLastChoices, TWISTS } from './storyPhrases'

export interface Cast {
  model_id: string
  model_name: string
  avatar_url: string
  model_introduction: string
  custom_character?: boolean
}

/** What the author has written about a story. */
export interface Authored {
  readonly roles: readonly (Described & { readonly id: string })[]
  /** The introduction and the narrator's first lines. */
  readonly texts: readonly string[]
  /** What only the characters know. */
  readonly setting: string
}

/** What the narrator knows about the story. */
export interface Tale {
  readonly cast: readonly Cast[]
  readonly chapters: readonly { readonly title: string; readonly goal: string }[]
  /** Sample stories have a complete plot. Others are improvised from their chapters. */
  readonly plot?: Plot
  readonly authored?: Authored
  /** Games show their progress in rounds. */
  readonly isGame?: boolean
  /** Games that are played alone may have their own moves and texts. */
  readonly play?: Play
}

/** What the player does in a turn. */
export interface Deed {
  readonly kind: string
  readonly content: string
  /** The id of the character that must answer. */
  readonly target?: string
  /** The number of the turn. Improvised texts change with it. */
  readonly turn: number
  readonly said?: readonly string[]
  /** The player's name. */
  readonly player?: string
  /** The id of the character that the player is talking with. */
  readonly heard?: string
  /** The player wants another version of a turn. */
  readonly isRetold?: boolean
}

/** The state of a story after a turn. */
export interface Place {
  /** The number of scenes that the player has completed. */
  readonly step: number
  readonly chapter: number
  readonly scene: string
  readonly summary: string
  readonly suggestions: readonly { readonly label: string; readonly text: string }[]
  /** By agent id. It only contains characters whom the player has met. */
  readonly affection: Readonly<Record<string, number>>
  /** The index of the plot's ending that the player has chosen. */
  readonly outcome?: number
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
/** The initial affection of strangers, and of characters who already know the player. */
export const STRANGER = 15
const ACQUAINTANCE = 35
const CLOSE = 45

/** Authors write goals for the narrator, such as "玩家找到那封信". This turns them into texts for the player. */
const tellGoal = (goal: string) => goal && `${goal.replaceAll(/让?玩家/g, '你').replace(/[。！？]$/, '')}。`

const spokenIn = (content: string) => content.replaceAll(/（[^（）]*）/g, '').trim()
/** Turns "（我推开门）" into "推开门". */
const deedIn = (content: string) =>
  content
    .replaceAll(/[（）]/g, '')
    .trim()
    .replace(/^我/, '')
    .replaceAll('我', '你')
const tellDeed = (deed: string) => `你${deed.replace(/[。！？]$/, '')}。`

/** Describes the player's message for the summary. Text in brackets is an action, everything else is said. */
export function noteDeed({ kind, content }: Pick<Deed, 'kind' | 'content'>): string {
  if (!['message', 'suggestion'].includes(kind)) return ''
  const said = spokenIn(content)
  const text = [...(said || deedIn(content))]
  const short = text.length > 30 ? `${text.slice(0, 30).join('')}……` : text.join('')
  return said ? `你说：“${short}”` : tellDeed(short)
}

/** What the narrator says about an action in the player's own words. */
const tellDone = ({ kind, content }: Deed): string =>
  kind === 'message' && !spokenIn(content) && !answerCrisis(content) ? tellDeed(deedIn(content)) : ''
/** In games, "我去街上看看" is an action, even without brackets. */
const readMove = (deed: Deed): Deed =>
  deed.kind === 'message' && /^我[^？?（]+$/.test(deed.content) && !answerCrisis(deed.content)
    ? { ...deed, content: `（${deed.content}）` }
    : deed

/** The number of scenes. Only stories with chapters end by themselves. */
const lengthOf = ({ plot, chapters }: Tale) =>
  chapters.length > 0 ? (plot?.scenes.length ?? chapters.length * SCENES_PER_CHAPTER) : Number.POSITIVE_INFINITY

const chapterAt = ({ plot, chapters }: Tale, step: number) =>
  plot
    ? (plot.scenes[step]?.chapter ?? plot.chapters.length)
    : Math.min(Math.floor(step / SCENES_PER_CHAPTER) + 1, Math.max(1, chapters.length))

const offerMoves = ({ moves }: Partial<Play> = {}, step: number) => {
  const first = (step * 3) % (moves?.length ?? 3)
  return moves?.slice(first, first + 3)
}

/** `known` contains the characters who already know the player, `heard` those who speak in the first lines. */
export function beginTale({ cast, plot, play }: Tale, known: ReadonlySet<unknown>, heard: ReadonlySet<unknown>): Place {
  const opening = plot?.scenes[0]
  return {
    step: 0,
    chapter: 1,
    scene: opening?.place ?? '',
    summary: '',
    suggestions: opening?.choices ?? offerMoves(play, 0) ?? offerChoices(cast.length === 0, 'first'),
    affection: Object.fromEntries(
      cast
        .filter(({ model_id }) => known.has(model_id) || heard.has(model_id))
        .map(({ model_id }) => [model_id, known.has(model_id) ? ACQUAINTANCE : STRANGER]),
    ),
  }
}

/** Moves on to the last scene of the chapter. */
export function skipChapter(tale: Tale, place: Place): Place {
  let { step } = place
  while (step + 1 < lengthOf(tale) && chapterAt(tale, step + 1) === place.chapter) step++
  return { ...place, step }
}

/** Increases the affection of the character that was addressed. `other` may be new to the player. */
function comeCloser({ affection }: Place, { kind }: Deed, by: Cast | undefined, other?: Cast) {
  const gain = kind === 'message' || kind === 'suggestion' ? 8 : 4
  const now = { ...affection }
  if (by) now[by.model_id] = Math.min((now[by.model_id] ?? STRANGER) + gain, 100)
  if (other) now[other.model_id] ??= STRANGER
  return now
}

const tellAgain = ({ isRetold, turn }: Deed) => (isRetold ? takeTurn(AGAIN, turn) : '')

/** Tells the next scene of the plot, or its ending. Returns undefined if the player does something else. */
function followPlot({ cast, plot }: Tale, before: Place, deed: Deed): Telling | undefined {
  const found = plot?.endings[before.outcome ?? -1]
  if (found && !before.ending && (deed.kind === 'finale' || deed.content === LAST_PAGE.text)) {
    const { told, ...ending } = found
    return { told, speeches: [], next: { ...before, suggestions: [], ending } }
  }
  const scene = plot?.scenes[before.step]
  if (!plot || !scene || before.ending || deed.kind === 'twist') return undefined
  const coming = plot.scenes[before.step + 1]
  if (coming && deed.kind === 'finale') return undefined
  const choice = scene.choices.findIndex(({ text }) => text === deed.content)
  // questions are answered before the story continues
  const needsAnswer = isQuestion(deed.content) || answerCrisis(deed.content) !== undefined
  if (deed.kind === 'message' && choice < 0 && needsAnswer) return undefined
  const chosen = scene.choices[choice]?.deed
  const unforeseen = tellDone(deed) || (deed.kind === 'message' ? takeTurn(HEARD, deed.turn) : '')
  const heard = `${chosen ?? unforeseen}${tellAgain(deed)}`
  const next = { ...before, step: before.step + 1, summary: `${before.summary}${chosen ?? noteDeed(deed)}` }

  if (!coming) {
    const outcome = Math.max(choice, 0)
    const { told, ...ending } = plot.endings[outcome] as Plot['endings'][number]
    // open stories only tell the rest of their ending when the player asks for it
    const isOver = plot.chapters.length > 0 || deed.kind === 'finale'
    const end = isOver ? { suggestions: [], ending } : { suggestions: offerLastChoices(deed.turn, false) }
    const rest = isOver ? told : ''
    return { told: `${heard}${ending.summary}${rest}`, speeches: [], next: { ...next, outcome, ...end } }
  }
  const speakerOf = (one: Scene) => cast.find(({ model_name }) => model_name === one.speaker)
  const speaker = speakerOf(coming)
  // the plot waits if the player has asked somebody else to answer
  if (deed.kind === 'message' && deed.target && deed.target !== speaker?.model_id) return undefined
  return {
    told: `${heard}${coming.told}`,
    speeches: speaker ? [{ by: speaker, says: coming.says }] : [],
    next: {
      ...next,
      chapter: coming.chapter,
      scene: coming.place,
      suggestions: coming.choices,
      affection: comeCloser(before, deed, speakerOf(scene), speaker),
    },
  }
}

/** Finds words for characters whose lines aren't written. They avoid what was said lately. */
function giveWords(
  { authored }: Tale,
  goal: string | undefined,
  speakers: readonly Cast[],
  isAfter: boolean,
  { turn, content, said = [], player = '' }: Deed,
): Telling['speeches'] {
  const texts = authored ? [...authored.texts, authored.setting].flatMap(sentencesOf) : []
  const speeches: { by: Cast; says: string }[] = []
  for (const by of speakers) {
    const heard = [...said, ...speeches.map(({ says }) => says)]
    const described = authored?.roles.find(({ id }) => id === by.model_id)
    // questions are also answered after the ending
    const says =
      isAfter && !(described && isQuestion(content))
        ? chooseFresh(AFTERWARDS, chanceOf(`${turn}`), heard)
        : playRole(described ?? { name: by.model_name, introduction: by.model_introduction, persona: '', role: '' }, {
            heard: content,
            said: heard,
            seed: `${turn}`,
            isAside: speeches.length > 0,
            texts,
            goal,
            player,
          })
    speeches.push({ by, says })
  }
  return speeches
}

/** Finds the character that a message speaks to. "船长，靠岸吧。" is for 老船长阿岸, "你觉得阿岸怎么样？" for somebody else. */
function findAddressed(cast: readonly Cast[], { kind, content }: Deed): Cast | undefined {
  if (kind !== 'message') return undefined
  const called = /^(?:（[^（）]*）)?([^，,]{2,})[，,]/.exec(content)?.[1]
  const clauses = content.split(/[，,。！？!?]/)
  return (
    cast.find(({ model_name }) => called && model_name.includes(called)) ??
    cast.find(({ model_name }) =>
      clauses.some((clause) => clause.includes(model_name) && !clause.split(model_name)[0]?.includes('你')),
    )
  )
}

/** Continues where nothing is written: in users' stories, after an ending, and when the player leaves the plot. */
function improvise(tale: Tale, before: Place, deed: Deed): Telling {
  const { cast, chapters, plot, play } = tale
  // the plot waits meanwhile, and its last speaker answers
  const scene = before.ending ? undefined : plot?.scenes[before.step]
  const first =
    cast.find(({ model_id }) => model_id === deed.target) ??
    findAddressed(cast, deed) ??
    cast.find(({ model_name }) => model_name === scene?.speaker) ??
    cast.find(({ model_id }) => model_id === deed.heard) ??
    cast[deed.turn % cast.length]

  const twist =
    deed.kind === 'twist' ? Object.values(TWISTS).find(({ title }) => deed.content.includes(title)) : undefined
  const step = scene || twist || before.ending ? before.step : before.step + 1
  const isOver = !before.ending && (deed.kind === 'finale' || step >= lengthOf(tale))
  const isChapterOver = step > before.step && step % SCENES_PER_CHAPTER === 0
  // sometimes a second character joins in, if possible one whom the player hasn't met
  const others = deed.kind === 'continue' || isChapterOver ? cast.filter((member) => member !== first) : []
  const second = others.find(({ model_id }) => !(model_id in before.affection)) ?? others[deed.turn % others.length]
  const affection = comeCloser(before, deed, first, second)
  const goal = isChapterOver ? tellGoal(chapters[before.chapter - 1]?.goal ?? '') : ''
  const isDone = isChapterOver || before.ending !== undefined
  const aim = isDone ? undefined : chapters[before.chapter - 1]?.goal
  const ending = isOver ? endAnywhere(tale, affection, goal) : before.ending
  const isAfter = ending !== undefined || before.outcome !== undefined
  const choices = isAfter
    ? offerLastChoices(deed.turn, ending !== undefined)
    : (offerMoves(play, step) ?? offerChoices(cast.length === 0))
  const speakers = [first, second].filter((one) => one !== undefined)
  const alone = () =>
    answerCrisis(deed.content) ?? (isOver ? '' : (play?.tell?.(deed.content, deed.turn) ?? takeTurn(ALONE, deed.turn)))
  const surroundings =
    cast.length > 0 ? narrate(`${deed.turn}`, deed.said, plot ? undefined : tale.authored?.texts) : alone()
  return {
    told: `${tellDone(deed)}${tellAgain(deed)}${twist?.told ?? surroundings}${isOver ? ending?.summary : goal}`,
    speeches: twist ? speakers.map((by) => ({ by, says: twist.says })) : giveWords(tale, aim, speakers, isAfter, deed),
    next: {
      ...before,
      step,
      chapter: step > before.step ? chapterAt(tale, step) : before.chapter,
      // open stories show the number of the scene, because they have no other sign of progress
      scene: plot || chapters.length > 0 || tale.isGame ? before.scene : `第 ${step + 1} 幕`,
      summary: `${before.summary}${twist?.told ?? noteDeed(deed)}${goal}`,
      suggestions: isOver ? [] : (scene?.choices ?? choices),
      affection,
      ending,
    },
  }
}

/** Makes an ending that fits at any point of a story. */
function endAnywhere({ cast }: Tale, affection: Place['affection'], goal: string): StoryEnd {
  const likingOf = (member: Cast | undefined) => affection[member?.model_id ?? ''] ?? 0
  const [closest] = cast.toSorted((one, other) => likingOf(other) - likingOf(one))
  const isClose = likingOf(closest) >= CLOSE
  return {
    kind: isClose ? 'HAPPY' : 'OPEN',
    title: isClose ? '一起走到最后' : '故事停在这里',
    summary: `${goal}${closest ? `${closest.model_name}陪你走到了最后一页。` : '后来的事，留给下一次。'}`,
  }
}

/** Returns what is told in a turn, and the state of the story after it. */
export const tellOn = (tale: Tale, before: Place, deed: Deed): Telling =>
  followPlot(tale, before, deed) ?? improvise(tale, before, tale.isGame ? readMove(deed) : deed)
