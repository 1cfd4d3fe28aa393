/*
 * Serves two read-only lists of the simulated phone, the contacts and the calls, from the friends
 * and calls in the shared phone state.
 */
import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../../server'
import { signatureOf } from '../../shared/describeFriend'
import { phoneNumberOf } from '../../world/phone'

/** The call list and the contacts of the simulated phone. */
export default function addPhoneApp({ get, state: { phone } }: Service) {
  // `modelName` is the agent's own name, while `displayName` is what this user calls the agent.
  get('/sim-phone/contacts', ({ user }) =>
    phone.friendsOf(user.id).map(({ agent }) => ({
      modelId: agent.id,
      modelName: agent.name,
      displayName: phone.nameFor(user.id, agent),
      avatarUrl: agent.avatarUrl,
      phoneNumber: phoneNumberOf(agent),
      modelSign: signatureOf(agent),
    })),
  )

  // A call without `answeredAt` was never picked up: it lasts 0 seconds and has no answer time.
  // Otherwise the duration runs from the answer, not from the ringing, and drops fractions: 61,900
  // ms become 61 seconds.
  get('/sim-phone/calls', ({ user }) =>
    phone.callsOf(user.id).map(({ id, agent, isIncoming, startedAt, answeredAt, endedAt }) => ({
      callId: id,
      modelId: agent.id,
      displayName: phone.nameFor(user.id, agent),
      avatarUrl: agent.avatarUrl,
      phoneNumber: phoneNumberOf(agent),
      direction: isIncoming ? 'INCOMING' : 'OUTGOING',
      status: answeredAt ? 'ENDED' : 'NO_ANSWER',
      durationSeconds: answeredAt ? Math.floor((endedAt - answeredAt) / 1000) : 0,
      startTime: writeChinaTime(startedAt),
      answerTime: answeredAt ? writeChinaTime(answeredAt) : null,
      endTime: writeChinaTime(endedAt),
    })),
  )
}
