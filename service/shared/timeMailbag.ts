import type { World } from '../world/makeWorld'
import type { Agent } from '../world/records'
import { oneFor } from './oneFor'

export interface MailedLetter {
  readonly id: string
  readonly userId: string
  readonly agent: Agent
  readonly subject: string
  readonly body: string
  readonly stationeryCode: string
  readonly stampCode: string
  readonly scheduledAt: number
  readonly replyRequested: boolean
  readonly energyCost: number
  readonly createdAt: number
  isCancelled: boolean
  isRead: boolean
  /** When the agent begins to write the reply. Set again after a failure. */
  replyFrom: number
  willFail: boolean
  /** Written when it is first requested. */
  reply?: string
}

/** All letters, newest first. */
export const timeMailbag = oneFor<World, MailedLetter[]>(() => [])
