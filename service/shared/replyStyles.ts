import { dropActs } from '../words/sentences'
import type { Person } from '../world/records'

interface ReplyStyle {
  readonly bracketNarrationEnabled: boolean
  readonly agentVoiceEnabled: boolean
}

const chosen = new WeakMap<Person, ReplyStyle>()

/** How a user wants agents to write in the phone's messenger. */
export const replyStyles = {
  of: (person: Person): ReplyStyle => chosen.get(person) ?? { bracketNarrationEnabled: true, agentVoiceEnabled: true },
  set: (person: Person, style: ReplyStyle) => void chosen.set(person, style),
}

/** Removes what the agent does or thinks. The result is never empty. */
export const dropNarration = (text: string): string => dropActs(text) || '嗯。'
