import { router } from '@/core/router'
import { type SharedMessage, sharedMessageToJson } from '@/shared/records/sharedMessage'

/** Messages of a chat or story that a user shares, for example in a comment. */
export interface SharedRecord {
  readonly messages: readonly SharedMessage[]
  readonly agentId: string
  /** "model" or "story". */
  readonly targetType: string
  /** "casual", "deziv" or "simulated". */
  readonly profileType: string
  readonly agentName: string
  readonly agentAvatarUrl: string
  /** The background of the chat. */
  readonly backgroundUrl: string
}

export const isOwnSharedMessage = ({ senderType }: SharedMessage): boolean => senderType.trim().toUpperCase() === 'USER'

/** Opens a page with the whole record. */
export function openSharedChatRecord(record: SharedRecord): void {
  const agentId = record.agentId.trim()
  if (!agentId || record.messages.length === 0) return
  void router.push('/sharedChatRecord', {
    agent_id: agentId,
    target_type: record.targetType,
    profile_type: record.profileType,
    agent_name: record.agentName,
    agent_avatar_url: record.agentAvatarUrl,
    background_url: record.backgroundUrl,
    messages: record.messages.map(sharedMessageToJson),
  })
}
