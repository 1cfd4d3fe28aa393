import { checkDialogueExamples } from '@/features/making/agentForms'
import { countGraphemes } from '@/ui/text/graphemes'
import { type FriendAgentDraft, LIMITS } from './friendAgentDraft'

/** The sections of the form in which a check can fail. */
export type FaultyPart = 'pictures' | 'profile' | 'setting' | 'introduction' | 'voice' | 'examples'

/** Why the agent can't be saved, and the section in which the user can fix it. */
export interface Fault {
  readonly text: string
  readonly part: FaultyPart
}

const NAMES = { setting: '智能体设定', introduction: '智能体介绍' }

function checkText(part: keyof typeof NAMES, text: string): Fault | undefined {
  const length = countGraphemes(text.trim())
  if (length === 0) return { text: `请填写${NAMES[part]}`, part }
  return length > LIMITS[part] ? { text: `${NAMES[part]}不能超过 ${LIMITS[part]} 字`, part } : undefined
}

/** Returns the first fault, or undefined if there is none. */
export function findFault(draft: FriendAgentDraft): Fault | undefined {
  const { name, setting, introduction, phoneNumber, voice, dialogueExamples } = draft
  if (!name.trim()) return { text: '请填写智能体名称', part: 'profile' }
  const fault = checkText('setting', setting) ?? checkText('introduction', introduction)
  if (fault) return fault
  if (!/^1\d{10}$/.test(phoneNumber.trim())) return { text: '请填写1开头的11位智能体手机号', part: 'profile' }
  if (voice.weights.length === 0) return { text: '请为智能体设置语音', part: 'voice' }
  const text = checkDialogueExamples(dialogueExamples)
  return text ? { text, part: 'examples' } : undefined
}

/** An existing agent can't be saved without these fields. */
export const hasBasics = ({ name, setting, introduction }: FriendAgentDraft): boolean =>
  [name, setting, introduction].every((text) => text.trim() !== '')
