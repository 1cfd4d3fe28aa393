import type { AgentCommand } from '@/shared/commands'
import type { DisplayRule } from '@/shared/displayRules'
import type { TagEntry } from '@/shared/records/references'
import { NO_VOICE, type VoiceMixSettings } from '@/shared/records/voiceMix'

/** A fact about an agent's world. With keywords the model learns of it only when one of them is said. */
export interface WorldBookEntry {
  readonly keywords: readonly string[]
  /** One of these must be said as well. */
  readonly secondaryKeywords: readonly string[]
  readonly content: string
}

/** How the agent talks, shown by an example. */
export interface DialogueExample {
  readonly userText: string
  readonly agentReplies: readonly string[]
}

/** "SYSTEM" puts the setting into the service's template, "BLANK" hands it to the model as it is. */
export type PromptPreset = 'SYSTEM' | 'BLANK'

/** Not set, male, female. */
export type Sex = 0 | 1 | 2

/** Everything that an author writes and chooses for an agent, be it new or one that is changed. */
export interface AgentDraft {
  readonly name: string
  readonly sex: Sex
  readonly introduction: string
  /** The author's words to those who come. */
  readonly motto: string
  readonly openingRemarks: string
  readonly setting: string
  readonly promptPreset: PromptPreset
  readonly dialogueExamples: readonly DialogueExample[]
  readonly worldBook: readonly WorldBookEntry[]
  readonly commands: readonly AgentCommand[]
  readonly displayRules: readonly DisplayRule[]
  /** The introduction may be a page of HTML, and that page may run scripts. */
  readonly hasBeauty: boolean
  readonly allowScript: boolean
  readonly categoryId: string | undefined
  readonly tags: readonly TagEntry[]
  readonly music: { readonly id: string; readonly name: string } | undefined
  readonly voice: VoiceMixSettings
  readonly isPrivate: boolean
  readonly allowUserStory: boolean
  readonly forceTokenBilling: boolean
  readonly screenshotProtected: boolean
  /** The agent's tall picture; of a moving background its cover. */
  readonly pictureUrl: string
  /** The film of a moving background, else empty. */
  readonly videoUrl: string
}

export const EMPTY_DRAFT: AgentDraft = {
  name: '',
  sex: 0,
  introduction: '',
  motto: '',
  openingRemarks: '',
  setting: '',
  promptPreset: 'SYSTEM',
  dialogueExamples: [],
  worldBook: [],
  commands: [],
  displayRules: [],
  hasBeauty: false,
  allowScript: false,
  categoryId: undefined,
  tags: [],
  music: undefined,
  voice: NO_VOICE,
  isPrivate: false,
  allowUserStory: false,
  forceTokenBilling: false,
  screenshotProtected: false,
  pictureUrl: '',
  videoUrl: '',
}

/** Under which a new agent is kept on the device while it is written. */
export const keptNameOf = (draftId: string | undefined): string => `agent:${draftId ?? 'new'}`

/** The same for changes of one that exists. */
export const keptEditOf = (agentId: string): string => `agent-edit:${agentId}`
