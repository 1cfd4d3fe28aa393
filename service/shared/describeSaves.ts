/*
 * Turns saved story games into the objects that the app receives: the full view of a save, a short
 * entry for a list, single lines and the round state. The functions share the world that
 * `describeSaves` was called with and look up stories, agents and ending counts there on each
 * call. Full views and entries both pass through `describeState`, which reads one step of
 * `progress`, compares it with the step before and hands it to `describeGame`.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { readInt, readText } from '@/core/json'
import type { World } from '../world/makeWorld'
import { countEndings } from './storyEndings'
import { gameOf, type Progress, type StoryLine, type StorySave, savesOf, statsOf, taleOf } from './storySave'
import { STRANGER } from './storyTelling'

/** The number of lines that are sent with a save. The app requests older ones when it needs them. */
export const WINDOW = 100

export function describeSaves(state: World) {
  // Takes the save first, so that the result can be passed to `map`. `place` is the index in the
  // mapped array, so map the whole list of lines before cutting it: of 250 lines, the last 100
  // then keep the orders 151 to 250 instead of starting again at 1.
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

  // Returns undefined for saves without a game. A finale is due when the rounds are used up or a
  // stat has hit its minimum, but no longer once the step has an ending.
  function describeGame(save: StorySave, now: Progress) {
    const game = gameOf(save)
    if (!game) return undefined
    const { round } = now
    const stats = statsOf(save)
    // The limit counts as reached in the last round itself: with 10 rounds, round 10 is over and
    // round 9 isn't. Games with unlimited rounds can only become due through a stat.
    const isOver = game.unlimited_rounds !== true && round >= readInt(game.max_rounds, 10)
    // Only stats that are marked with `fail_at_min` can lose the game, and a stat without a
    // recorded value counts as 0. If several are at their minimum, the first one names the reason.
    // A lost stat also takes precedence over used-up rounds in `finale_reason`.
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

  // Describes the step `turnNo`, by default the latest. `progress` must have an entry there,
  // because the fields of `now` are read without a check. The rank of an ending is only included
  // for the step in which the ending first appears, not for steps after it.
  function describeState(save: StorySave, turnNo = save.progress.length - 1) {
    const now = save.progress[turnNo] as Progress
    // Step 0 has nothing before it. It then reports no changes in affection and no advance to
    // another chapter.
    const before = save.progress[turnNo - 1]
    const { cast, chapters } = taleOf(save, state.agents)
    // Chapters are counted from 1, so chapter 2 is at index 1. A story without chapters gets an
    // empty title here, and the `chapter_` fields further down are left out.
    return {
      chapter: chapters[now.chapter - 1]?.title ?? '',
      scene_name: now.scene,
      summary: now.summary,
      suggestions: now.suggestions,
      affection: cast.flatMap((member) => {
        const value = now.affection[member.model_id]
        // An empty array makes `flatMap` drop the character. Somebody without a recorded value is
        // thus missing from the list instead of appearing with 0.
        return value === undefined ? [] : [{ ...member, value }]
      }),
      affection_changes: cast.flatMap(({ model_id }) => {
        // A missing value counts as `STRANGER` on both sides. A character whose first recorded
        // value is `STRANGER` + 5 therefore gets a delta of 5, and one who is missing from both
        // steps gets 0 and is left out.
        const delta = before ? (now.affection[model_id] ?? STRANGER) - (before.affection[model_id] ?? STRANGER) : 0
        return delta ? [{ model_id, delta, reason: '你们一起走过了这一幕' }] : []
      }),
      ending: now.ending,
      ending_rank:
        now.ending && !before?.ending
          ? countEndings(state, save.storyId).rankOf(now.ending.kind, save.userId)
          : undefined,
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
    describeLine,
    describeState,

    /** The state of a game: the next round, or its ending. */
    describeRounds({ progress }: StorySave) {
      // The defaults cover a save without progress, which is in round 1. After round 3 the result
      // is 4, also if the game has ended.
      const { round = 0, ending } = progress.at(-1) ?? {}
      return { round: round + 1, ended: ending !== undefined, ending_title: ending?.title }
    },

    describe(save: StorySave) {
      const { card, form } = save
      // The story may be gone from the world while its save remains. The current version then
      // falls back to the edition of the save, and `story_updated` is false.
      const story = state.stories.get(save.storyId)
      const isGame = card?.kind === 'GAME'
      const { cast, chapters } = taleOf(save, state.agents)
      // For saves that belong to a card, the title, cover and introduction of the card come before
      // those in the form.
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
        story_version: save.edition,
        current_story_version: story?.edition ?? save.edition,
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
        save_count: savesOf(state, save.userId, save.storyId).length,
        card_model_id: card?.id,
        card_type: card?.kind,
      }
    },

    describeEntry(save: StorySave) {
      // Uses the same state as the full view, so a list entry and the opened save agree on
      // chapter, scene and ending.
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
