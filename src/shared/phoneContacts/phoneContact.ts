import { pickText, pickTextOr } from '@/core/fields'
import type { JsonObject } from '@/core/json'
import { requireId } from '@/core/requireId'

/** An agent whom the user can call and write to from the simulated phone. */
export interface PhoneContact {
  readonly agentId: string
  readonly name: string
  readonly avatarUrl?: string
  readonly phoneNumber: string
}

export const readPhoneContact = (item: JsonObject): PhoneContact => ({
  agentId: requireId(pickText(item, ['modelId', 'model_id'])),
  name: pickTextOr(item, ['displayName', 'display_name', 'modelName', 'model_name']),
  avatarUrl: pickText(item, ['avatarUrl', 'avatar_url']),
  phoneNumber: pickTextOr(item, ['phoneNumber', 'phone_number']),
})
