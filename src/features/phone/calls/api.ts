import { apiPost, raisingCall } from '@/core/api'
import { pickInt, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, parseJson } from '@/core/json'
import { readPhoneContact } from '@/shared/phoneContacts'

/**
 * Where the call was started: "STANDARD" is the ordinary chat, "QQ" the simulated phone's messenger, "PHONE" its phone
 * app.
 */
export type CallScene = 'STANDARD' | 'QQ' | 'PHONE'

export interface StartedCall {
  readonly callId: string
  readonly socketUrl: string
  readonly remainingSeconds: number
}

function parseJsonOrNothing(text: string): unknown {
  try {
    return parseJson(text)
  } catch {
    return undefined
  }
}

/** The service may wrap the record in other objects, or send it as a JSON text. */
function unwrap(value: unknown): JsonObject {
  const object = asJsonObject(typeof value === 'string' ? parseJsonOrNothing(value) : value) ?? {}
  for (const key of ['result', 'data']) {
    const inner = object[key] ? unwrap(object[key]) : {}
    if (Object.keys(inner).length > 0) return inner
  }
  return object
}

export const readRemainingSeconds = (fields: JsonObject): number | undefined =>
  pickInt(fields, ['remainingVoiceSeconds', 'remaining_voice_seconds'])

export function readStartedCall(answer: unknown): StartedCall {
  const fields = unwrap(answer)
  return {
    callId: pickTextOr(fields, ['callId', 'call_id']),
    socketUrl: pickTextOr(fields, ['socketUrl', 'socket_url']),
    remainingSeconds: readRemainingSeconds(fields) ?? 0,
  }
}

export const startVoiceCall = async (agentId: string, scene: CallScene): Promise<StartedCall> =>
  readStartedCall(
    await raisingCall(
      '语音通话创建失败',
      apiPost('/deziv/call/start', { body: { modelId: agentId, callScene: scene } }),
    ),
  )

export type CallEnd = 'USER_HANGUP' | 'VOICE_TIME_EXHAUSTED' | 'CONNECTION_FAILED'

/** `accessToken` belongs to the user who made the call, as they may have signed out since. */
export const endVoiceCall = (callId: string, reason: CallEnd, accessToken = ''): Promise<unknown> =>
  raisingCall(
    '通话没有正常结束',
    apiPost('/deziv/call/end', {
      body: { callId, reason },
      options: { headers: accessToken ? { Authorization: accessToken } : {}, outlivesPage: true },
    }),
  )

/** Finds the agent with this phone number. Throws if nobody has it. */
export const preparePhoneCall = async (phoneNumber: string) =>
  readPhoneContact(
    asJsonObject(await raisingCall('无法拨出电话', apiPost('/sim-phone/calls/prepare', { body: { phoneNumber } }))) ??
      {},
  )
