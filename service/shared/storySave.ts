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
  /** Whom the player has named to answer. */
  target?: string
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
  edition: number
  plot?: Plot
  /** Among those of the same story; a branch has that of its origin. */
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

/** Until its player gives it another. */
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
/** Its author gives stats no keys: their place is one. */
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

/** What an author has told of a story. Secrets stay secret. */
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
    // who has done what is for the director alone: the others would tell it at the first question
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
