/*
 * Chooses the card for a message that isn't ordinary text, by its kind and by whether the data for
 * that kind is present. If the data is missing, the result is undefined and the timeline draws its
 * normal message row instead.
 */
import type { ReactNode } from 'react'
import { GiftDeliveryCard, GiftSentCard } from '@/features/money/gifts'
import type { AgentDetail } from '@/shared/agents'
import type { ChatMessage } from '../records/message'
import { CommandResultCard } from './commands/CommandResultCard'
import { PendingCommandPill } from './commands/PendingCommandPill'
import type { MessageLook } from './MessageBody'

/** Returns the card of a gift or a command, or undefined for other messages. */
export function drawSpecialItem(message: ChatMessage, agent: AgentDetail, look: MessageLook): ReactNode {
  const { kind, content, giftEvent, giftItem, giftNote, commandResult } = message
  if (kind === 'commandPending') return <PendingCommandPill name={content} />
  if (kind === 'commandResult' && commandResult)
    return (
      <CommandResultCard
        name={commandResult.commandName}
        content={commandResult.content}
        displayRules={look.displayRules}
        allowScript={agent.allowScript}
      />
    )
  if (kind === 'gift' && giftEvent)
    return <GiftSentCard gift={giftEvent} agentName={agent.agentName} agentAvatarUrl={agent.avatarUrl} />
  // This has to come after the check for 'gift', which the prefix matches too. A 'gift' message
  // without giftEvent but with giftItem also ends up here, and is then drawn as neither delivered
  // nor failed.
  if (kind.startsWith('gift') && giftItem)
    return (
      <GiftDeliveryCard
        giftName={giftItem.name}
        giftKey={giftItem.assetKey}
        agentName={agent.agentName}
        note={giftNote}
        delivered={kind === 'giftDelivered'}
        text={content}
        failure={kind === 'giftFailed' ? content : undefined}
      />
    )
  return undefined
}
