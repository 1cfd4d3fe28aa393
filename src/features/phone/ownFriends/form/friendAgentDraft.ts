import type { DialogueExample } from '@/features/making/agentForms'
import { NO_VOICE, type VoiceMixSettings } from '@/shared/records/voiceMix'

export interface StoredPicture {
  /** The id that the service has given it, or empty for a new picture. */
  readonly id: string
  readonly url: string
}

/** An agent, as the form contains it. */
export interface FriendAgentDraft {
  readonly name: string
  readonly setting: string
  readonly introduction: string
  readonly signature: string
  readonly phoneNumber: string
  readonly pokeText: string
  readonly tags: readonly string[]
  readonly dialogueExamples: readonly DialogueExample[]
  readonly voice: VoiceMixSettings
  readonly isPublic: boolean
  readonly screenshotProtected: boolean
  /** The URL, or empty if there is no picture. */
  readonly avatarUrl: string
  readonly backgroundUrl: string
  readonly featured: readonly StoredPicture[]
}

/** The form while the user is writing. Pictures that weren't uploaded yet are files. */
export interface FriendAgentWork extends Omit<FriendAgentDraft, 'avatarUrl' | 'backgroundUrl' | 'featured'> {
  readonly avatarUrl: string | File
  readonly backgroundUrl: string | File
  readonly featured: readonly { readonly id: string; readonly url: string | File }[]
}

export const EMPTY_DRAFT: FriendAgentDraft = {
  name: '',
  setting: '',
  introduction: '',
  signature: '',
  phoneNumber: '',
  pokeText: '',
  tags: [],
  dialogueExamples: [],
  voice: NO_VOICE,
  isPublic: true,
  screenshotProtected: false,
  avatarUrl: '',
  backgroundUrl: '',
  featured: [],
}

export const NEW_DRAFT: FriendAgentDraft = { ...EMPTY_DRAFT, tags: ['陪伴', '剧情'] }

export const LIMITS = {
  name: 16,
  phoneNumber: 11,
  signature: 60,
  pokeText: 8,
  setting: 5000,
  introduction: 50_000,
  tag: 8,
  tags: 8,
  pictures: 4,
} as const

/** "单音色 · 1.0x · 音调 0" */
export function describeVoice({ weights, speed, pitch }: VoiceMixSettings): string {
  if (weights.length === 0) return '未设置'
  const voices = weights.length === 1 ? '单音色' : `${weights.length} 个音色混合`
  return `${voices} · ${speed.toFixed(1)}x · 音调 ${pitch}`
}
