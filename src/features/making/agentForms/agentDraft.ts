import type { AgentCommand } from '@/shared/commands'
import type { DisplayRule } from '@/shared/displayRules'
import type { TagEntry } from '@/shared/records/references'
import { NO_VOICE, type VoiceMixSettings } from '@/shared/records/voiceMix'

/** A fact about an agent's world. If it has keywords, the model only gets it when one of them is mentioned. */
export interface WorldBookEntry {
  readonly keywords: readonly string[]
  /** If there are any, one of these must be mentioned as well. */
  readonly secondaryKeywords: readonly string[]
  readonly content: string
}

/** An example of how the agent talks. */
export interface DialogueExample {
  readonly userText: string
  readonly agentReplies: readonly string[]
}

/** "SYSTEM" inserts the setting into a template of the service, "BLANK" passes it to the model unchanged. */
export type PromptPreset = 'SYSTEM' | 'BLANK'

/** Not set, male, female. */
export type Sex = 0 | 1 | 2

/** Everything that the author of an agent enters, for a new agent or an existing one. */
export interface AgentDraft {
  readonly name: string
  readonly sex: Sex
  readonly introduction: string
  /** The author's message to users. */
  readonly motto: string
  readonly openingRemarks: string
  readonly setting: string
  readonly promptPreset: PromptPreset
  readonly dialogueExamples: readonly DialogueExample[]
  readonly worldBook: readonly WorldBookEntry[]
  readonly commands: readonly AgentCommand[]
  readonly displayRules: readonly DisplayRule[]
  /** The introduction may contain HTML. With `allowScript`, that may run scripts. */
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
  /** The agent's tall picture, or the cover of its background video. */
  readonly pictureUrl: string
  /** The background video, or empty. */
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

/** The name under which a new agent is stored on the device while the user is writing it. */
export const keptNameOf = (draftId: string | undefined): string => `agent:${draftId ?? 'new'}`

/** The name under which unsaved changes of an existing agent are stored. */
export const keptEditOf = (agentId: string): string => `agent-edit:${agentId}`
