import { writeChinaTime } from '@/core/chinaTime'
import { asJsonObject, type JsonObject, readInt, readObjectList, readText } from '@/core/json'
import type { World } from '../world/makeWorld'
import type { Plot } from '../world/plots'
import type { Agent, Person } from '../world/records'
import { cardPlot, sampleCard } from '../world/sampleCards'
import type { Round } from './cardGames'
import { countEndings } from './storyEndings'
import { chaptersIn, NARRATOR, storyForm } from './storyForm'
import { beginTale, type Place, STRANGER, type Tale } from './storyTelling'

export { NARRATOR }

/** So many lines come with a save; older ones are asked for. */
export const WINDOW = 100

export interface StoryLine {
  id: string
  turnId?: string
  turnNo: number
  senderType: 'USER' | 'NARRATOR' | 'CHARACTER'
  senderId?: string
  senderName: string
  avatarUrl: string
  content: string
  source: string
  requestId?: string
}

/** Where a save stands after one of its turns. */
export interface Progress extends Place, Round {}

export interface StorySave {
  id: string
  userId: string
  /** Of a story, or of the card that it plays. */
  storyId: string
  card?: Agent
  /** As its author had written it when the save began: what is changed later counts from the next save on. */
  form: JsonObject
  version: number
  plot?: Plot
  name: string
  playerName: string
  playerRole: string
  persona: JsonObject
  isCurrent: boolean
  lines: StoryLine[]
  /** By turn number, so that a turn can be taken back. */
  progress: Progress[]
  branchOfName?: string
  branchMessageCount?: number
  createdAt: number
  updatedAt: number
}

export interface Cast {
  model_id: string
  model_name: string
  avatar_url: string
  model_introduction: string
  custom_character?: boolean
}

const describeAgent = (agent: Agent): Cast => ({
  model_id: agent.id,
  model_name: agent.name,
  avatar_url: agent.avatarUrl,
  model_introduction: agent.introduction,
})

/** What the stand-in knows of everybody's saves; shared by the requests around them. */
export function storyBook(state: World, now: () => number) {
  const gameOf = ({ card, form }: StorySave) => (card?.kind === 'GAME' ? asJsonObject(form.game) : undefined)
  /** Its author gives stats no keys: their place is one. */
  const statsOf = (save: StorySave) =>
    readObjectList(gameOf(save)?.stats, (stat) => stat).map(
      (stat, place) => ({ ...stat, key: `stat${place}` }) as JsonObject & { key: string },
    )

  const charactersOf = (form: JsonObject): Cast[] =>
    readObjectList(form.characters ?? form.cast, (member) => {
      const agent = state.agents.get(readText(member.model_id))
      if (agent) return describeAgent(agent)
      return {
        model_id: readText(member.model_id),
        model_name: readText(member.name),
        avatar_url: readText(member.avatar_url),
        model_introduction: readText(member.introduction),
        custom_character: true,
      }
    })

  const taleOf = ({ form, plot }: Pick<StorySave, 'form' | 'plot'>): Tale => ({
    cast: charactersOf(form),
    chapters: chaptersIn(form),
    plot,
  })

  const savesOf = (user: Person, storyId: string) =>
    [...state.storySaves.values()].filter((save) => save.userId === user.id && save.storyId === storyId)

  function makeCurrent(save: StorySave) {
    for (const other of state.storySaves.values())
      if (other.userId === save.userId && other.storyId === save.storyId) other.isCurrent = other === save
  }

  function keep(save: StorySave): StorySave {
    state.storySaves.set(save.id, save)
    makeCurrent(save)
    return save
  }

  function openingOf(form: JsonObject, cast: readonly Cast[]): StoryLine[] {
    const lines = form.opening_messages ?? form.openings
    const said = readObjectList(lines, ({ model_id, content }) => ({ by: readText(model_id), text: readText(content) }))
    return said.map(({ by, text }) => {
      const speaker = cast.find(({ model_id }) => model_id === by)
      return {
        id: state.nextId(),
        turnNo: 0,
        senderType: speaker ? 'CHARACTER' : 'NARRATOR',
        senderId: speaker?.model_id ?? NARRATOR,
        senderName: speaker?.model_name ?? '旁白',
        avatarUrl: speaker?.avatar_url ?? '',
        content: text,
        source: 'OPENING',
      }
    })
  }

  function firstProgress(save: StorySave): Progress {
    const roles = readObjectList(save.form.characters, ({ model_id, story_role }) => ({ model_id, story_role }))
    // "玩家的姐姐" knows the player, "守灯塔的人" doesn't
    const known = new Set(roles.flatMap((one) => (/玩家|你/.test(readText(one.story_role)) ? [one.model_id] : [])))
    return {
      ...beginTale(taleOf(save), known, new Set(save.lines.map(({ senderId }) => senderId))),
      round: 0,
      stats: Object.fromEntries(statsOf(save).map((stat) => [stat.key, readInt(stat.initial)])),
      statChanges: [],
    }
  }

  function begin(
    user: Person,
    storyId: string,
    card?: Agent,
    player: { name?: string; role?: string } = {},
  ): StorySave {
    const story = state.stories.get(storyId)
    const form = card ? { ...sampleCard(card), ...card.form } : story ? storyForm(story, state.agents) : {}
    const saves = savesOf(user, storyId)
    /** Who begins anew without another name is the same person again. */
    const last = saves.find(({ isCurrent }) => isCurrent)
    const save: StorySave = {
      id: state.nextId(),
      userId: user.id,
      storyId,
      card,
      form,
      version: story?.version ?? 1,
      plot: card ? cardPlot(card) : story?.plot,
      name: `存档 ${saves.length + 1}`,
      playerName: player.name || last?.playerName || user.name,
      playerRole: player.role || last?.playerRole || '',
      persona: {},
      isCurrent: true,
      lines: openingOf(form, charactersOf(form)),
      progress: [],
      createdAt: now(),
      updatedAt: now(),
    }
    save.progress.push(firstProgress(save))
    if (story) story.plays++
    if (card && saves.length === 0) card.connections++
    return keep(save)
  }

  /** A copy up to one line. */
  function branch(from: StorySave, lineId?: string): StorySave {
    const end = lineId ? from.lines.findIndex(({ id }) => id === lineId) + 1 : from.lines.length
    const lines = from.lines.slice(0, end).map((line) => ({ ...line, id: state.nextId() }))
    return keep({
      ...from,
      id: state.nextId(),
      name: `${from.name} 的分支`,
      lines,
      progress: from.progress.slice(0, (lines.at(-1)?.turnNo ?? 0) + 1),
      branchOfName: from.name,
      branchMessageCount: lines.length,
      createdAt: now(),
      updatedAt: now(),
    })
  }

  const describeLine = (save: StorySave) => (line: StoryLine, place: number) => ({
    message_id: line.id,
    conversation_id: save.id,
    turn_id: line.turnId,
    turn_no: line.turnNo,
    sender_type: line.senderType,
    sender_model_id: line.senderId,
    sender_name: line.senderName,
    avatar_url: line.avatarUrl,
    content: line.content,
    message_source: line.source,
    client_request_id: line.requestId,
    message_order: place + 1,
  })

  function describeGame(save: StorySave, now: Progress) {
    const game = gameOf(save)
    if (!game) return undefined
    const { round } = now
    const stats = statsOf(save)
    const isOver = game.unlimited_rounds !== true && round >= readInt(game.max_rounds, 10)
    const lost = stats.find((stat) => stat.fail_at_min === true && (now.stats[stat.key] ?? 0) <= readInt(stat.min))
    return {
      round,
      max_rounds: game.max_rounds,
      unlimited_rounds: game.unlimited_rounds,
      round_unit: game.round_unit,
      stats: stats.map((stat) => ({ ...stat, value: now.stats[stat.key] })),
      stat_changes: now.statChanges.map((change) => ({
        ...change,
        name: stats.find(({ key }) => key === change.key)?.name,
      })),
      event: now.event,
      finale_due: !now.ending && (isOver || lost !== undefined),
      finale_reason: lost
        ? `${readText(lost.name)}见底`
        : isOver
          ? `最后一${readText(game.round_unit, '回合')}已经过去`
          : undefined,
      can_finish_early: !now.ending && round >= 2,
      ended: now.ending !== undefined,
    }
  }

  function describeState(save: StorySave, turnNo = save.progress.length - 1) {
    const now = save.progress[turnNo] as Progress
    const before = save.progress[turnNo - 1]
    const { cast, chapters } = taleOf(save)
    return {
      chapter: chapters[now.chapter - 1]?.title ?? '',
      scene_name: now.scene,
      summary: now.summary,
      suggestions: now.suggestions,
      affection: cast.flatMap((member) => {
        const value = now.affection[member.model_id]
        return value === undefined ? [] : [{ ...member, value }]
      }),
      affection_changes: cast.flatMap(({ model_id }) => {
        const delta = before ? (now.affection[model_id] ?? STRANGER) - (before.affection[model_id] ?? STRANGER) : 0
        return delta ? [{ model_id, delta, reason: '你们一起走过了这一幕' }] : []
      }),
      ending: now.ending,
      ending_rank:
        now.ending && !before?.ending ? countEndings(state, save.storyId).rankOf(now.ending.kind) : undefined,
      ...(chapters.length > 0 && {
        chapter_number: now.chapter,
        chapter_total: chapters.length,
        chapter_titles: chapters.map(({ title }) => title),
        chapter_advanced: before !== undefined && now.chapter > before.chapter,
      }),
      game: describeGame(save, now),
    }
  }

  const describePersona = ({ persona }: StorySave) => ({
    persona_custom: persona.custom === true,
    persona_name: persona.name,
    persona_sex: persona.sex,
    persona_prompt: persona.prompt,
  })

  return {
    taleOf,
    gameOf,
    statsOf,
    savesOf,
    makeCurrent,
    begin,
    branch,
    describeLine,
    describeState,

    /** How a game stands: the round that comes next, or its end. */
    describeRounds({ progress }: StorySave) {
      const { round = 0, ending } = progress.at(-1) ?? {}
      return { round: round + 1, ended: ending !== undefined, ending_title: ending?.title }
    },

    describe(save: StorySave) {
      const { card, form } = save
      const story = state.stories.get(save.storyId)
      const user = state.people.get(save.userId) as Person
      const isGame = card?.kind === 'GAME'
      const { cast, chapters } = taleOf(save)
      return {
        ...describeState(save),
        ...describePersona(save),
        conversation_id: save.id,
        story_id: save.storyId,
        title: card?.name ?? form.title,
        cover_url: card?.avatarUrl ?? form.cover_url,
        background_url: form.background_url || form.cover_url,
        background_music_id: form.background_music_id,
        background_music_url: form.background_music_url,
        background_music_name: form.background_music_name,
        introduction: card?.introduction ?? form.introduction,
        story_type: card ? `CARD_${card.kind}` : chapters.length > 0 ? 'PLOTTED' : 'OPEN',
        story_version: save.version,
        current_story_version: story?.version ?? save.version,
        story_updated: story?.status === 'PUBLISHED' && (story.version ?? 1) > save.version,
        max_responders: 3,
        default_model_type: isGame ? 2 : 1,
        turn_no: save.progress.length - 1,
        status: 'ACTIVE',
        characters: cast,
        messages: save.lines.map(describeLine(save)).slice(-WINDOW),
        save_name: save.name,
        player_name: save.playerName,
        player_role: save.playerRole,
        branch_of_name: save.branchOfName,
        branch_message_count: save.branchMessageCount,
        save_count: savesOf(user, save.storyId).length,
        card_model_id: card?.id,
        card_type: card?.kind,
      }
    },

    describeEntry(save: StorySave) {
      const { chapter, scene_name, ending } = describeState(save)
      return {
        ...describePersona(save),
        conversation_id: save.id,
        save_name: save.name,
        current: save.isCurrent,
        turn_no: save.progress.length - 1,
        chapter,
        scene_name,
        last_message: save.lines.at(-1)?.content ?? '',
        ending_kind: ending?.kind,
        branch_of_name: save.branchOfName,
        branch_message_count: save.branchMessageCount,
        create_time: writeChinaTime(save.createdAt),
        update_time: writeChinaTime(save.updatedAt),
      }
    },
  }
}

export type StoryBook = ReturnType<typeof storyBook>
