import { asJsonObject, type JsonObject, readObjectList, readText } from '@/core/json'
import { sentencesOf } from '../words/sentences'
import type { World } from '../world/makeWorld'
import { NARRATOR, type Plot } from '../world/plots'
import type { Agent } from '../world/records'
import { cardPlay } from '../world/sampleCards'
import type { Round } from './cardGames'
import { chaptersIn } from './storyForm'
import type { Authored, Cast, Place, Tale } from './storyTelling'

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
  /** The id of the character that the player has asked to answer. */
  target?: string
  requestId?: string
}

/** The state of a save after a turn. */
export interface Progress extends Place, Round {}

export interface StorySave {
  id: string
  userId: string
  /** The story's id. For a card, it is "card-" and the agent's id. */
  storyId: string
  card?: Agent
  /** The author's text from the time when the save began. Later changes only affect new saves. */
  form: JsonObject
  version: number
  edition: number
  plot?: Plot
  /** Counts the saves of a story. A branch has the number of its origin. */
  number: number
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

/** The name of a save until the player changes it. */
export const defaultName = ({ branchOfName, number }: Pick<StorySave, 'branchOfName' | 'number'>) =>
  branchOfName ? `${branchOfName} 的分支` : `存档 ${number}`

type Agents = ReadonlyMap<string, Agent>

const describeAgent = (agent: Agent): Cast => ({
  model_id: agent.id,
  model_name: agent.name,
  avatar_url: agent.avatarUrl,
  model_introduction: agent.introduction,
})

export const gameOf = ({ card, form }: StorySave) => (card?.kind === 'GAME' ? asJsonObject(form.game) : undefined)
/** Stats have no keys in the author's text, so their position is used. */
export const statsOf = (save: StorySave) =>
  readObjectList(gameOf(save)?.stats, (stat) => stat).map(
    (stat, place) => ({ ...stat, key: `stat${place}` }) as JsonObject & { key: string },
  )

const castIn = (form: JsonObject, agents: Agents): Cast[] =>
  readObjectList(form.characters ?? form.cast, (member) => {
    const agent = agents.get(readText(member.model_id))
    if (agent) return describeAgent(agent)
    return {
      model_id: readText(member.model_id),
      model_name: readText(member.name),
      avatar_url: readText(member.avatar_url),
      model_introduction: readText(member.introduction),
      custom_character: true,
    }
  })

/** What the author has written about a story, without the characters' secrets. */
function authoredIn(form: JsonObject, agents: Agents): Authored {
  const names = castIn(form, agents).map(({ model_name }) => model_name)
  const lines = readObjectList(form.opening_messages ?? form.openings, ({ model_id, content }) => ({
    by: readText(model_id),
    text: readText(content),
  }))
  return {
    roles: readObjectList(form.characters ?? form.cast, (member) => {
      const agent = agents.get(readText(member.model_id))
      return {
        id: readText(member.model_id),
        name: agent?.name ?? readText(member.name),
        introduction: readText(agent?.hasBeauty ? '' : (agent?.introduction ?? member.introduction)),
        persona: readText(member.persona),
        role: readText(member.story_role),
        agent,
      }
    }),
    texts: [readText(form.introduction), ...lines.flatMap(({ by, text }) => (by === NARRATOR ? text : []))],
    // sentences about characters are only for the narrator: the characters would reveal them at the first question
    setting: sentencesOf(readText(form.scene_setting ?? form.scene))
      .filter((sentence) => !names.some((name) => name && sentence.includes(name)))
      .join(''),
  }
}

export const taleOf = ({ form, plot, card }: Pick<StorySave, 'form' | 'plot' | 'card'>, agents: Agents): Tale => ({
  cast: castIn(form, agents),
  chapters: chaptersIn(form),
  plot,
  authored: authoredIn(form, agents),
  isGame: card?.kind === 'GAME',
  play: card && cardPlay(card),
})

export const savesOf = ({ storySaves }: Pick<World, 'storySaves'>, userId: string, storyId: string): StorySave[] =>
  [...storySaves.values()].filter((save) => save.userId === userId && save.storyId === storyId)
