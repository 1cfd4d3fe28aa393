import { chanceOf } from '../world/chance'
import type { Agent } from '../world/records'
import { answerCrisis } from './grave'
import { dropActs, isQuestion } from './sentences'
import { chooseFresh, speak } from './speak'
import { readSpeaker, speakerOf } from './speaker'

/** A character of a story, as the author has described it. */
export interface Described {
  readonly name: string
  readonly introduction: string
  readonly persona: string
  /** The character's role in this story, such as "玩家的直属学长". */
  readonly role: string
  /** The agent that plays the character. Undefined if the character was made for the story. */
  readonly agent?: Agent
}

interface Turn {
  readonly heard: string
  readonly said: readonly string[]
  readonly seed: string
  /** Another character has already answered the player. */
  readonly isAside: boolean
  /** The player's name. */
  readonly player: string
  /** The author's texts about the story. */
  readonly texts: readonly string[]
  /** What the player has to do next, such as "让玩家在车站认出阿青". */
  readonly goal?: string
}

/** Texts that fit every story. */
const ASIDE = ['这个我也想听。', '问得好，我早就想问了。', '你们说，我听着。', '说慢一点，我也在听。']
const IN_STORIES = {
  acts: ['看了你一眼', '往前走了一步', '停下来', '压低了声音', '点了点头', '回头看了看'],
  statement: ['慢一点，不急。', '好，我跟着你。', '你刚才看见什么了？', '要我帮忙吗？', '我看着呢，你继续。'],
  question: ['这话一句说不清，先往前走。', '我也还没想明白。', '你先告诉我，你为什么想知道？', '我知道的只有这些。'],
  asks: ['你怎么不说话？', '你在想什么？说出来听听。', '等这件事过去，你想去哪儿？', '来之前，你是怎么想的？'],
}

/** Returns what a character of a story answers. Like every agent, it uses what its author has written. */
export function playRole({ name, introduction, persona, role, agent }: Described, turn: Turn): string {
  const { heard, said, seed, isAside, player, texts, goal } = turn
  const crisis = answerCrisis(heard)
  if (crisis) return crisis
  if (isAside && isQuestion(heard)) return chooseFresh(ASIDE, chanceOf(seed), said)
  const setting = [persona, role].join('\n').replaceAll('玩家', '你')
  const described = readSpeaker({ name, introduction, greeting: '', tags: [], form: { setting } })
  const { life, ...speaker } = agent ? speakerOf(agent) : described
  const aim = goal
    ?.replace(/^让?玩家/, '')
    .replace(/。$/, '')
    .replaceAll(name, '我')
  const words = dropActs(heard).trim()
  const known = { life, knows: [...described.life, ...texts], advice: aim && `你得先${aim}。` }
  const moment = { speaker: { ...speaker, ...IN_STORIES, ...known }, self: name, name: player, said, seed } as const
  return speak({ ...moment, closeness: 'friend', ...(words ? { heard: words } : { occasion: 'statement' }) }, 'scene')
}
