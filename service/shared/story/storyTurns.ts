import type { StreamEvent } from '../../http/answers'
import { isQuestion } from '../../words/sentences'
import { chanceOf } from '../../world/chance'
import type { World } from '../../world/makeWorld'
import { NARRATOR } from '../../world/plots'
import { planReply } from '../../world/replies'
import { playRound, settleGame } from '../cardGames'
import { describeSaves } from '../describeSaves'
import { gameOf, type Progress, type StoryLine, type StorySave, statsOf, taleOf } from '../storySave'
import { type Deed, skipChapter, tellOn } from '../storyTelling'

/**
 * The plan for a turn. As in chats, messages with "#" request a certain kind of reply (see `planReply`). Stories also
 * have these:
 *
 *   #弃稿   a speaker's text is discarded while it is being written
 *   #部分   one speaker fails, and the others are kept
 *   #失败   nothing is written and charged
 *   #无尾   the stream closes without a final event
 *   #章节   the next chapter begins
 *   #结局   the story ends
 */
export interface Turn {
  readonly id: string
  readonly requestId: string
  readonly save: StorySave
  readonly startedAt: number
  /** `at` is the number of milliseconds from the start of the turn. */
  readonly events: readonly { readonly at: number; readonly event: StreamEvent }[]
  readonly lines: readonly StoryLine[]
  readonly progress: Progress
  /** Whether the turn succeeds. Only then it is kept and charged. */
  readonly counts: boolean
  readonly cost: number
  /** The id of the turn that this one replaces. */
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
/** Nobody repeats any of the last lines, up to this number. */
const MEMORY = 80

export function planTurn(state: World, save: StorySave, wish: Wish, startedAt: number): Turn {
  const { describeLine, describeState } = describeSaves(state)
  const { content, requestId, source, replaces } = wish
  const order = /^#(\S+)/.exec(content)?.[1] ?? ''
  const reply = planReply(content, '')
  const turnNo = replaces ? save.progress.length - 1 : save.progress.length
  const before = save.progress[turnNo - 1] as Progress
  const id = replaces ?? `turn-${state.nextId()}`
  const { told, speeches, progress } = playOn(state, save, before, wish, order)

  const events: { at: number; event: StreamEvent }[] = []
  let at = 120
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
    target: wish.target,
    requestId,
  }
  const lines: StoryLine[] = replaces ? [] : [user]

  const pace = order === '慢' ? 400 : PACE

  const said = [{ speaker: undefined, text: order === '长文' ? reply.pieces.join('') : told }, ...speeches]
  tell('turn_start', { planned_speakers: said.length })
  for (const [place, { speaker, text }] of said.entries()) {
    const by = {
      model_id: speaker?.model_id ?? NARRATOR,
      model_name: speaker?.model_name,
      avatar_url: speaker?.avatar_url,
      sender_type: speaker ? 'CHARACTER' : 'NARRATOR',
    }
    tell('speaker_start', by, 150)
    for (let end = 4; end < text.length + 4; end += 4) tell('delta', { content: text.slice(0, end) }, pace)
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
      story_message: describeLine(save)(line, save.lines.length + lines.length - 1),
    })
  }

  const failure = reply.ending === 'done' || reply.ending === 'cut' ? undefined : reply.ending
  const counts = reply.ending === 'done' && order !== '失败' && order !== '无尾'
  if (counts) {
    const shown = { ...save, progress: [...save.progress.slice(0, turnNo), progress] }
    tell('state', { state: describeState(shown) }, 60)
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

/**
 * Returns the character that the player talks with: the last speaker. But if the player asked something and several
 * characters spoke, it is the first one, who answered.
 */
function partnerIn(lines: readonly StoryLine[]): string | undefined {
  const speeches = lines.filter(({ senderType }) => senderType === 'CHARACTER')
  const last = speeches.at(-1)
  const asked = lines.findLast(({ senderType }) => senderType === 'USER')
  const isAside = last && asked && asked.turnId === last.turnId && isQuestion(asked.content)
  return (isAside ? speeches.find(({ turnId }) => turnId === last.turnId) : last)?.senderId
}

/** Continues the story. Returns what is said, and the state of the save after it. */
function playOn({ agents }: World, save: StorySave, before: Progress, wish: Wish, order: string) {
  const tale = taleOf(save, agents)
  const game = gameOf(save)
  // a story begins with different words each time
  const first = Math.round(chanceOf(`${save.storyId} ${save.userId} ${save.number}`).between(0, 99))
  const deed: Deed = {
    ...wish,
    kind: order === '结局' ? 'finale' : wish.kind,
    turn: first + save.progress.length + (wish.replaces ? Math.round(chanceOf(wish.requestId).between(1, 9)) : 0),
    said: save.lines.slice(-MEMORY).map((line) => line.content),
    heard: partnerIn(save.lines.filter(({ turnId }) => !(turnId && turnId === wish.replaces))),
    player: save.playerName,
    isRetold: wish.replaces !== undefined,
  }
  const place = order === '章节' ? skipChapter(tale, before) : before
  const { told, speeches, next } = tellOn(tale, place, deed)
  const stats = statsOf(save)
  const isSettled = game !== undefined && next.ending !== undefined && !before.ending
  const { round, stats: held } = before
  const progress: Progress = isSettled
    ? { ...next, round, stats: held, statChanges: [], ending: settleGame(game, stats, held) }
    : { ...next, ...playRound(game, stats, before, wish.requestId) }
  return { told, speeches: speeches.map(({ by, says }) => ({ speaker: by, text: says })), progress }
}
