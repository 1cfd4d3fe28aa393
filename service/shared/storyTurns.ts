/*
 * Works out a whole story turn in advance: the lines it adds, the next progress entry and a timed
 * list of stream events. planTurn lets the narrator speak first and then up to two characters,
 * collecting events and lines on the way. It then has advance derive chapter, stats, affection and
 * ending from the progress entry before this turn. Neither function assigns anything to the save
 * or takes payment; the returned Turn carries its lines, progress and cost along with the flag
 * that says whether they count.
 */
import type { StreamEvent } from '../http/answers'
import { narrate, playRole } from '../words/scenes'
import { chanceOf } from '../world/chance'
import type { World } from '../world/makeWorld'
import { planReply } from '../world/replies'
import { NARRATOR, type Progress, type StoryBook, type StoryLine, type StorySave } from './storyBook'

/**
 * How a turn goes. A line that begins with "#" asks for a certain course: all those of the chat, and
 *
 *   #弃稿   a speaker's text is thrown away while it is written
 *   #部分   one speaker fails, the others are kept
 *   #失败   nothing was written, and nothing is charged
 *   #无尾   the stream closes without an end
 *   #章节   the next chapter begins
 *   #结局   the story ends
 */
export interface Turn {
  readonly id: string
  readonly requestId: string
  readonly save: StorySave
  readonly startedAt: number
  /** With the milliseconds after which each comes. */
  readonly events: readonly { readonly at: number; readonly event: StreamEvent }[]
  readonly lines: readonly StoryLine[]
  readonly progress: Progress
  /** It comes to an end that counts and is charged. */
  readonly counts: boolean
  /**
   * Copied from the wish even when counts is false, so the two have to be read together.
   */
  readonly cost: number
  /** Written anew in place of what stands there. */
  readonly replaces?: string
  isSettled: boolean
}

export interface Wish {
  readonly requestId: string
  readonly kind: string
  readonly content: string
  readonly source: string
  readonly target?: string
  readonly cost: number
  readonly replaces?: string
}

const PACE = 20
/** After so many the next chapter begins; after those of the last one the story ends. */
const TURNS_PER_CHAPTER = 4
const GRADES = ['S', 'A', 'B', 'C']

export function planTurn(book: StoryBook, state: World, save: StorySave, wish: Wish, startedAt: number): Turn {
  const { content, requestId, kind, source, replaces } = wish
  // The order runs up to the first whitespace: "#慢 你好" gives "慢", while "#慢你好" gives "慢你好", which
  // matches no order below.
  const order = /^#(\S+)/.exec(content)?.[1] ?? ''
  const told = save.lines.map((line) => line.content)
  const narration = narrate(requestId, told)
  const reply = planReply(content, narration)
  // A new turn is numbered after the last progress entry, a replaced one takes that entry's place.
  // With three entries, a new turn is number 3 and builds on entry 2; a replacement is number 2
  // and builds on entry 1. An entry must exist before the turn, because the cast on the next line
  // hides an undefined one that advance would fail on.
  const turnNo = replaces ? save.progress.length - 1 : save.progress.length
  const before = save.progress[turnNo - 1] as Progress
  const cast = book.charactersOf(save)
  const id = replaces ?? `turn-${state.nextId()}`
  const { pick } = chanceOf(requestId)

  const events: { at: number; event: StreamEvent }[] = []
  let at = 120
  // Adds the wait before it pushes, so times never go backwards and an event without a wait shares
  // the time of the one before it. For a narration of 10 characters at the normal pace, turn_start
  // comes at 120, speaker_start at 270, deltas at 290, 310 and 330, and speaker_done at 330 too.
  const tell = (type: string, fields: object = {}, wait = 0) => {
    at += wait
    events.push({ at, event: { event: type, data: { type, turn_id: id, ...fields } } })
  }
  const user: StoryLine = {
    id: state.nextId(),
    turnId: id,
    turnNo,
    senderType: 'USER',
    senderName: save.playerName,
    avatarUrl: '',
    content,
    source,
    requestId,
  }
  const lines: StoryLine[] = replaces ? [] : [user]

  const first = cast.find(({ model_id }) => model_id === wish.target) ?? (cast.length > 0 ? pick(cast) : undefined)
  // The undefined in first place stands for the narrator, so the filter must spare it while it
  // drops missing characters. With an empty cast only the narrator is left, and "continue" with a
  // cast of one adds nobody.
  const speakers = [undefined, first, ...(kind === 'continue' ? [cast.find((member) => member !== first)] : [])].filter(
    (speaker, place) => place === 0 || speaker,
  )
  const pace = order === '慢' ? 400 : PACE

  tell('turn_start', { planned_speakers: speakers.length })
  for (const [place, speaker] of speakers.entries()) {
    const text =
      place === 0
        ? order === '长文'
          ? reply.pieces.join('')
          : narration
        : playRole(`${requestId}${place}`, content, [...told, ...lines.map((line) => line.content)])
    const by = {
      model_id: speaker?.model_id ?? NARRATOR,
      model_name: speaker?.model_name,
      avatar_url: speaker?.avatar_url,
      sender_type: speaker ? 'CHARACTER' : 'NARRATOR',
    }
    tell('speaker_start', by, 150)
    // Each delta repeats the text from its start, not just the new part. The bound of length + 4
    // lets the last step cover a remainder: 10 characters give ends 4, 8 and 12, and 8 characters
    // give just 4 and 8.
    for (let end = 4; end < text.length + 4; end += 4) tell('delta', { content: text.slice(0, end) }, pace)
    // Skipping the rest of the round keeps the text out of lines, so it isn't stored and the
    // characters who speak next don't get it as context.
    if (order === '弃稿' && place === 0) {
      tell('speaker_discard')
      continue
    }
    if (order === '部分' && place === 1) {
      tell('speaker_error', { message: '有一位角色没有接上话' })
      continue
    }
    const line: StoryLine = {
      id: state.nextId(),
      turnId: id,
      turnNo,
      senderType: speaker ? 'CHARACTER' : 'NARRATOR',
      senderId: by.model_id,
      senderName: by.model_name ?? '旁白',
      avatarUrl: by.avatar_url ?? '',
      content: text,
      source: 'CHAT',
      requestId,
    }
    lines.push(line)
    tell('speaker_done', {
      message_id: line.id,
      content: text,
      story_message: book.describeLine(save)(line, save.lines.length + lines.length - 1),
    })
  }

  // Cuts off the entry of a turn that is being replaced, so that advance doesn't count it towards
  // the length of the chapter.
  const played = { ...save, progress: save.progress.slice(0, turnNo) }
  const progress = advance(book, played, before, wish, order, speakers[1]?.model_id)
  const failure = reply.ending === 'done' || reply.ending === 'cut' ? undefined : reply.ending
  // If the reply ends as 'done' but the order is 无尾, none of the branches below applies and the
  // events stop after the last speaker.
  const counts = reply.ending === 'done' && order !== '失败' && order !== '无尾'
  if (counts) {
    const shown = { ...save, progress: [...save.progress.slice(0, turnNo), progress] }
    tell('state', { state: book.describeState(shown) }, 60)
    const isPartial = order === '部分'
    tell('done', {
      status: isPartial ? 'PARTIAL' : 'DONE',
      message: isPartial ? '这一幕少了一位角色，已按比例扣能量' : '',
    })
  } else if (failure) tell('error', failure)
  else if (order === '失败') tell('done', { status: 'FAILED', message: '' })
  return {
    id,
    requestId,
    save,
    startedAt,
    events,
    lines,
    progress,
    counts,
    cost: wish.cost,
    replaces,
    isSettled: false,
  }
}

function advance(
  book: StoryBook,
  save: StorySave,
  before: Progress,
  { kind, requestId }: Wish,
  order: string,
  speaker: string | undefined,
): Progress {
  const { pick, between } = chanceOf(requestId)
  const stats = book.statsOf(save).map(({ key }) => key)
  // The first stat falls and the others rise by 1. The new value is kept at 0 or above, but the
  // change is listed in full: a stat of 3 with a delta of -5 becomes 0 and still shows -5.
  const statChanges = stats.map((key, place) => ({
    key,
    delta: place === 0 ? -Math.round(between(2, 9)) : 1,
    reason: place === 0 ? '走了很远的路' : '多知道了一点',
  }))
  const chapters = book.chaptersOf(save.storyId).length
  // Counts the entries that share the previous entry's chapter. With three chapters and four
  // entries in chapter 1, this turn moves to chapter 2; with four in chapter 3, it ends the story
  // instead, and the chapter stays at 3. Once there is an ending, chapters no longer run out.
  const isToldOut =
    chapters > 0 &&
    !before.ending &&
    save.progress.filter(({ chapter }) => chapter === before.chapter).length >= TURNS_PER_CHAPTER
  const isEnding = kind === 'finale' || order === '结局' || (isToldOut && before.chapter === chapters)
  return {
    chapter: Math.min(before.chapter + (order === '章节' || isToldOut ? 1 : 0), Math.max(1, chapters)),
    scene: pick(['堤岸', '阁楼', '旧码头', '灯室']),
    summary: '你收到了一封没有署名的信，循着灯光来到这里，认识了几个各怀心事的人。',
    suggestions: isEnding
      ? []
      : [
          { label: '追问', text: '你刚才那句话是什么意思？' },
          { label: '靠近一点', text: '（往前走了一步，压低声音）我们换个地方说。' },
          { label: '沉默', text: '（没有回答，只是看着窗外）' },
        ],
    affection: speaker
      ? { ...before.affection, [speaker]: Math.min((before.affection[speaker] ?? 30) + 3, 100) }
      : before.affection,
    stats: Object.fromEntries(
      statChanges.map(({ key, delta }) => [key, Math.max((before.stats[key] ?? 0) + delta, 0)]),
    ),
    statChanges,
    event: stats.length > 0 && order === '事件' ? { title: '停电', text: '整条街的灯同时灭了。' } : undefined,
    ending: isEnding
      ? {
          kind: save.card ? 'GOOD' : 'HAPPY',
          title: '灯又亮了',
          summary: '你把信读完，折好，放回了原来的地方。海面上，有人回应了灯光。',
          ...(save.card?.kind === 'GAME' && { rating: pick(GRADES), review: '走得不快，但每一步都算数。' }),
        }
      : before.ending,
  }
}
