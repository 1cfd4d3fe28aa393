/*
 * Creates saves of stories and cards, either from the start or as a copy of another save. Both
 * ways end in `keep`, which stores the save in the shared world state and makes it the user's only
 * current one for that story. A save's `progress` is indexed by turn number: entry 0 belongs to
 * the opening lines, and `branch` relies on this when it cuts a save short.
 */
import { type JsonObject, readInt, readObjectList, readText } from '@/core/json'
import type { World } from '../world/makeWorld'
import { NARRATOR } from '../world/plots'
import type { Agent, Person } from '../world/records'
import { cardPlot, sampleCard } from '../world/sampleCards'
import { describeSaves } from './describeSaves'
import { notePlay } from './storyEndings'
import { storyForm } from './storyForm'
import { defaultName, type Progress, type StoryLine, type StorySave, savesOf, statsOf, taleOf } from './storySave'
import { beginTale, type Cast } from './storyTelling'

/** Begins and copies saves of stories and cards, and describes them. */
export function storyBook(state: World, now: () => number) {
  // Compares objects, not ids, so it needs the very object that is in the map. With a copy, all
  // stored saves of the story would lose the flag.
  function makeCurrent(save: StorySave) {
    for (const other of state.storySaves.values())
      if (other.userId === save.userId && other.storyId === save.storyId) other.isCurrent = other === save
  }

  function keep(save: StorySave): StorySave {
    // The save has to be in the map first, because `makeCurrent` only visits stored saves. A
    // branch of an older save would otherwise keep the `false` that it was copied with.
    state.storySaves.set(save.id, save)
    makeCurrent(save)
    return save
  }

  function openingOf(form: JsonObject, cast: readonly Cast[]): StoryLine[] {
    // An empty `opening_messages` list doesn't fall back to `openings`, since `??` only skips null
    // and undefined.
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

  // Reads the form and the opening lines of the save, so these must be filled in before. The
  // senders of the lines tell `beginTale` who has already spoken.
  function firstProgress(save: StorySave): Progress {
    const roles = readObjectList(save.form.characters, ({ model_id, story_role }) => ({ model_id, story_role }))
    // "玩家的姐姐" knows the player, "守灯塔的人" doesn't
    const known = new Set(roles.flatMap((one) => (/玩家|你/.test(readText(one.story_role)) ? [one.model_id] : [])))
    return {
      ...beginTale(taleOf(save, state.agents), known, new Set(save.lines.map(({ senderId }) => senderId))),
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
    // The card's own fields replace those of the sample. With neither a card nor a known story,
    // the form is empty.
    const form = card ? { ...sampleCard(card), ...card.form } : story ? storyForm(story, state.agents) : {}
    // This has to happen before `keep`, which takes the flag from the previous save that `last`
    // looks for.
    const saves = savesOf(state, user.id, storyId)
    /** By default, the player keeps the name and role of the previous save. */
    const last = saves.find(({ isCurrent }) => isCurrent)
    // Uses the highest number instead of the count, so a gap doesn't lead to duplicates: after 1
    // and 3 comes 4.
    const number = Math.max(0, ...saves.map((one) => one.number)) + 1
    const save: StorySave = {
      id: state.nextId(),
      userId: user.id,
      storyId,
      card,
      form,
      version: story?.version ?? 1,
      edition: story?.edition ?? 1,
      plot: card ? cardPlot(card) : story?.plot,
      number,
      name: defaultName({ number }),
      playerName: player.name || last?.playerName || user.name,
      playerRole: player.role || last?.playerRole || '',
      persona: {},
      isCurrent: true,
      lines: openingOf(form, taleOf({ form }, state.agents).cast),
      progress: [],
      createdAt: now(),
      updatedAt: now(),
    }
    save.progress.push(firstProgress(save))
    if (story) story.plays++
    // A card counts a connection just for the user's first save, whereas a story counts each start
    // as a play.
    if (card && saves.length === 0) card.connections++
    if (story || saves.length === 0) notePlay(state, storyId)
    return keep(save)
  }

  /** Copies a save up to one of its lines. */
  function branch(from: StorySave, lineId?: string): StorySave {
    // The chosen line is included. An id that isn't found gives -1 + 1 = 0, so the copy has no
    // lines and keeps only the first progress entry.
    const end = lineId ? from.lines.findIndex(({ id }) => id === lineId) + 1 : from.lines.length
    const lines = from.lines.slice(0, end).map((line) => ({ ...line, id: state.nextId() }))
    // The copy is shallow: `form`, `persona` and the progress entries are the same objects in both
    // saves, so a change inside one of them shows up in both. If the last line belongs to turn 3,
    // entries 0 to 3 are kept. The number stays that of the original.
    return keep({
      ...from,
      id: state.nextId(),
      name: defaultName({ ...from, branchOfName: from.name }),
      lines,
      progress: from.progress.slice(0, (lines.at(-1)?.turnNo ?? 0) + 1),
      branchOfName: from.name,
      branchMessageCount: lines.length,
      createdAt: now(),
      updatedAt: now(),
    })
  }

  return {
    ...describeSaves(state),
    savesOf: (user: Person, storyId: string) => savesOf(state, user.id, storyId),
    makeCurrent,
    begin,
    branch,
  }
}
