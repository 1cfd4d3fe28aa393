import { dropActs } from '../words/sentences'
import type { Person } from '../world/records'

interface ReplyStyle {
  readonly bracketNarrationEnabled: boolean
  readonly agentVoiceEnabled: boolean
}

const chosen = new WeakMap<Person, ReplyStyle>()

/** How somebody wants agents to write in the phone's messenger. */
export const replyStyles = {
  of: (person: Person): ReplyStyle => chosen.get(person) ?? { bracketNarrationEnabled: true, agentVoiceEnabled: true },
  set: (person: Person, style: ReplyStyle) => void chosen.set(person, style),
}

/** Without what the agent does or thinks; there must be something left to say. */
export const dropNarration = (text: string): string => dropActs(text) || '嗯。'
