import { checkDialogueExamples } from '@/features/making/agentForms'
import { countGraphemes } from '@/ui/text/graphemes'
import { type FriendAgentDraft, LIMITS } from './friendAgentDraft'

const checkText = (text: string, name: string, limit: number): string | undefined => {
  const length = countGraphemes(text.trim())
  if (length === 0) return `请填写${name}`
  return length > limit ? `${name}不能超过 ${limit} 字` : undefined
}

/** What must be said before an agent can be saved, or nothing. */
export function findFault({ name, setting, introduction, phoneNumber, voice, dialogueExamples }: FriendAgentDraft) {
  if (!name.trim()) return '请填写智能体名称'
  const fault =
    checkText(setting, '智能体设定', LIMITS.setting) ?? checkText(introduction, '智能体介绍', LIMITS.introduction)
  if (fault) return fault
  if (!/^1\d{10}$/.test(phoneNumber.trim())) return '请填写1开头的11位智能体手机号'
  if (voice.weights.length === 0) return '请为智能体设置语音'
  return checkDialogueExamples(dialogueExamples)
}

/** One that exists can't be saved without these. */
export const hasBasics = ({ name, setting, introduction }: FriendAgentDraft): boolean =>
  [name, setting, introduction].every((text) => text.trim() !== '')
