import { chanceOf } from '../world/chance'
import type { Agent } from '../world/records'
import { answerCrisis } from './grave'
import { dropActs, isQuestion } from './sentences'
import { chooseFresh, speak } from './speak'
import { readSpeaker, speakerOf } from './speaker'

/** Somebody of a story, as its author has described them. */
export interface Described {
  readonly name: string
  readonly introduction: string
  readonly persona: string
  /** Who they are in this story: "玩家的直属学长". */
  readonly role: string
  /** Who plays them, unless they were made for the story. */
  readonly agent?: Agent
}

interface Turn {
  readonly heard: string
  readonly said: readonly string[]
  readonly seed: string
  /** Somebody else was asked. */
  readonly isAside: boolean
  /** How the player is called. */
  readonly player: string
  /** What the author has told of the story. */
  readonly texts: readonly string[]
  /** What the player is still to do: "让玩家在车站认出阿青". */
  readonly goal?: string
}

/** All this goes with any story. */
const ASIDE = ['这个我也想听。', '问得好，我早就想问了。', '你们说，我听着。', '说慢一点，我也在听。']
const IN_STORIES = {
  acts: ['看了你一眼', '往前走了一步', '停下来', '压低了声音', '点了点头', '回头看了看'],
  statement: ['慢一点，不急。', '好，我跟着你。', '你刚才看见什么了？', '要我帮忙吗？', '我看着呢，你继续。'],
  question: ['这话一句说不清，先往前走。', '我也还没想明白。', '你先告诉我，你为什么想知道？', '我知道的只有这些。'],
  asks: ['你怎么不说话？', '你在想什么？说出来听听。', '等这件事过去，你想去哪儿？', '来之前，你是怎么想的？'],
}

/** What somebody of a story answers: like any agent, from what its author has written. */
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
