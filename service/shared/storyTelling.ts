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

/** What an author has told of a story. */
export interface Authored {
  readonly roles: readonly (Described & { readonly id: string })[]
  /** The introduction and the narrator's first lines. */
  readonly texts: readonly string[]
  /** What only those know who live there. */
  readonly setting: string
}

/** What a narrator knows of the story that is played. */
export interface Tale {
  readonly cast: readonly Cast[]
  readonly chapters: readonly { readonly title: string; readonly goal: string }[]
  /** Sample stories are written to their end; the others are made up from their chapters. */
  readonly plot?: Plot
  readonly authored?: Authored
  /** Its rounds say how far it is. */
  readonly isGame?: boolean
  /** What is played alone may have words of its own. */
  readonly play?: Play
}

/** What the player does. */
export interface Deed {
  readonly kind: string
  readonly content: string
  /** Who is to answer. */
  readonly target?: string
  /** Which turn it is: where nothing is written, each is told in other words than those that were said before. */
  readonly turn: number
  readonly said?: readonly string[]
  /** How the player is called. */
  readonly player?: string
  /** Who has spoken last: the player answers them, and they the player. */
  readonly heard?: string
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
  /** By agent: only of those whom the player has met. */
  readonly affection: Readonly<Record<string, number>>
  /** The way to this ending of the plot was taken. */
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
/** A stranger is far from being liked; somebody whom the story calls an acquaintance stands where those begin. */
export const STRANGER = 15
const ACQUAINTANCE = 35
const CLOSE = 45

/** Authors write goals for the narrator: "玩家找到那封信". */
const tellGoal = (goal: string) => goal && `${goal.replaceAll(/让?玩家/g, '你').replace(/[。！？]$/, '')}。`

const spokenIn = (content: string) => content.replaceAll(/（[^（）]*）/g, '').trim()
/** "（我推开门）" */
const deedIn = (content: string) =>
  content
    .replaceAll(/[（）]/g, '')
    .trim()
    .replace(/^我/, '')
    .replaceAll('我', '你')
const tellDeed = (deed: string) => `你${deed.replace(/[。！？]$/, '')}。`

/** What the player has done, as the notes say it: "（推开门）" is a deed, the rest is said. */
export function noteDeed({ kind, content }: Pick<Deed, 'kind' | 'content'>): string {
  if (!['message', 'suggestion'].includes(kind)) return ''
  const said = spokenIn(content)
  const text = [...(said || deedIn(content))]
  const short = text.length > 30 ? `${text.slice(0, 30).join('')}……` : text.join('')
  return said ? `你说：“${short}”` : tellDeed(short)
}

/** What players do in words of their own, as the narrator tells it. */
const tellDone = ({ kind, content }: Deed): string =>
  kind === 'message' && !spokenIn(content) && !answerCrisis(content) ? tellDeed(deedIn(content)) : ''
/** In a game, "我去街上看看" is a deed, too. */
const readMove = (deed: Deed): Deed =>
  deed.kind === 'message' && /^我[^？?（]+$/.test(deed.content) && !answerCrisis(deed.content)
    ? { ...deed, content: `（${deed.content}）` }
    : deed

/** Only a story with chapters ends by itself. */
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

/** `known` are those whom the player has met before the story, `heard` those who speak in its first lines. */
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

/** To the last scene of its chapter. */
export function skipChapter(tale: Tale, place: Place): Place {
  let { step } = place
  while (step + 1 < lengthOf(tale) && chapterAt(tale, step + 1) === place.chapter) step++
  return { ...place, step }
}

/** Whoever was spoken to comes a little closer to the player; the other one may be new. */
function comeCloser({ affection }: Place, { kind }: Deed, by: Cast | undefined, other?: Cast) {
  const gain = kind === 'message' || kind === 'suggestion' ? 8 : 4
  const now = { ...affection }
  if (by) now[by.model_id] = Math.min((now[by.model_id] ?? STRANGER) + gain, 100)
  if (other) now[other.model_id] ??= STRANGER
  return now
}

const tellAgain = ({ isRetold, turn }: Deed) => (isRetold ? takeTurn(AGAIN, turn) : '')

/** The next scene of what is written, or an ending: nothing when the player has turned to something else. */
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
  // whoever is asked answers before the story goes on
  const needsAnswer = isQuestion(deed.content) || answerCrisis(deed.content) !== undefined
  if (deed.kind === 'message' && choice < 0 && needsAnswer) return undefined
  const chosen = scene.choices[choice]?.deed
  const unforeseen = tellDone(deed) || (deed.kind === 'message' ? takeTurn(HEARD, deed.turn) : '')
  const heard = `${chosen ?? unforeseen}${tellAgain(deed)}`
  const next = { ...before, step: before.step + 1, summary: `${before.summary}${chosen ?? noteDeed(deed)}` }

  if (!coming) {
    const outcome = Math.max(choice, 0)
    const { told, ...ending } = plot.endings[outcome] as Plot['endings'][number]
    // an open story goes on until its player asks for an ending, and then tells the rest
    const isOver = plot.chapters.length > 0 || deed.kind === 'finale'
    const end = isOver ? { suggestions: [], ending } : { suggestions: offerLastChoices(deed.turn, false) }
    const rest = isOver ? told : ''
    return { told: `${heard}${ending.summary}${rest}`, speeches: [], next: { ...next, outcome, ...end } }
  }
  const speakerOf = (one: Scene) => cast.find(({ model_name }) => model_name === one.speaker)
  const speaker = speakerOf(coming)
  // whoever was named answers what the player says; the story itself goes on with whom it needs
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

/** Words for those to whom nobody has given any; none are said twice in a row. */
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
    // whoever is still asked something after the ending answers it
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

/** "船长，靠岸吧。" is for 老船长阿岸, "你觉得阿岸怎么样？" for somebody else. */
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

/** What nobody has written: other people's stories, what comes after an ending, and what players turn to. */
function improvise(tale: Tale, before: Place, deed: Deed): Telling {
  const { cast, chapters, plot, play } = tale
  // a plot waits meanwhile, with whoever has spoken last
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
  // now and then somebody else joins in: those first whom the player hasn't met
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
      // an open story has nothing else that says how far it is
      scene: plot || chapters.length > 0 || tale.isGame ? before.scene : `第 ${step + 1} 幕`,
      summary: `${before.summary}${twist?.told ?? noteDeed(deed)}${goal}`,
      suggestions: isOver ? [] : (scene?.choices ?? choices),
      affection,
      ending,
    },
  }
}

/** An ending that fits wherever a story stops. */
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

/** What a turn tells, and where the story stands then. */
export const tellOn = (tale: Tale, before: Place, deed: Deed): Telling =>
  followPlot(tale, before, deed) ?? improvise(tale, before, tale.isGame ? readMove(deed) : deed)
