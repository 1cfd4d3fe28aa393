import { randomUUID } from 'node:crypto'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentWords } from '../../shared/agentWords'
import { oneFor } from '../../shared/oneFor'
import { answerCall } from '../../shared/phone/callPartner'
import { dropNarration } from '../../shared/replyStyles'
import type { World } from '../../world/makeWorld'
import type { Agent, Person } from '../../world/records'

interface OpenCall {
  readonly user: Person
  readonly agent: Agent
  /** True for calls from the simulated phone, false for those from the ordinary chat. */
  readonly isOnPhone: boolean
  readonly startedAt: number
  answeredAt?: number
  /** The number of open connections for this call. */
  sockets: number
  /** When the last connection broke. Nobody pays for the time until the next one. */
  leftAt?: number
  /** Ends the call if nobody connects again. */
  leaving?: NodeJS.Timeout
}

/**
 * How long a call without a connection continues. A lost network may come back, but a phone that was switched off never
 * ends its call.
 */
export const ALONE_MS = 10_000

/** Calls that haven't ended yet, by id. Sockets only name this id. */
export const openCallsIn = oneFor<World, Map<string, OpenCall>>(() => new Map())

/**
 * Calls with agents. The voice time is charged at the end, and a call ends when it is used up. Faults with the names in
 * `CallTrouble` cause trouble in calls:
 *
 *   curl --json '{"path":"/call-sockets/deaf","times":3}' $at/faults
 */
export default function addCalls({ post, plainSocket, state, now, faults }: Service) {
  const open = openCallsIn(state)
  const speech = agentWords({ state, now })

  const secondsOf = ({ answeredAt, leftAt = now() }: OpenCall) =>
    answeredAt ? Math.floor((leftAt - answeredAt) / 1000) : 0

  post('/sim-phone/calls/prepare', { body: { phoneNumber: 'text' } }, ({ user, body }) => {
    const agent = state.phone.agentWithNumber(user.id, body.phoneNumber)
    if (!agent) throw refuse(42204, '您拨打的号码是空号')
    return {
      modelId: agent.id,
      displayName: state.phone.nameFor(user.id, agent),
      avatarUrl: agent.avatarUrl,
      phoneNumber: body.phoneNumber,
    }
  })

  post('/deziv/call/start', { body: { modelId: 'id', callScene: 'text' } }, ({ user, body, context }) => {
    const agent = state.agents.get(body.modelId)
    if (!agent) throw refuse(404, '智能体不存在')
    user.purse.mustHold('voice', 1)
    const callId = randomUUID()
    const isOnPhone = body.callScene !== 'STANDARD'
    const call: OpenCall = { user, agent, isOnPhone, startedAt: now(), sockets: 0 }
    open.set(callId, call)
    waitFor(callId, call)
    const { origin } = new URL(context.req.url)
    return {
      callId,
      socketUrl: `${origin.replace(/^http/, 'ws')}/call-sockets/${callId}`,
      remainingVoiceSeconds: user.purse.voice,
    }
  })

  function end(callId: string, call: OpenCall) {
    if (!open.delete(callId)) return
    const { user, agent, answeredAt, startedAt, leftAt = now() } = call
    const seconds = Math.min(user.purse.voice, secondsOf(call))
    if (seconds > 0) user.purse.pay('voice', seconds, `与${state.phone.nameFor(user.id, agent)}通话`)
    if (call.isOnPhone)
      state.phone.noteCall({ userId: user.id, agent, isIncoming: false, startedAt, answeredAt, endedAt: leftAt })
  }
  function waitFor(callId: string, call: OpenCall) {
    clearTimeout(call.leaving)
    call.leaving = setTimeout(() => call.sockets === 0 && end(callId, call), ALONE_MS).unref()
  }

  post('/deziv/call/end', { body: { callId: 'text', reason: 'text' } }, ({ user, body }) => {
    const call = open.get(body.callId)
    if (call?.user === user) end(body.callId, call)
  })

  plainSocket('/call-sockets/:id', (socket, { params }) => {
    const call = open.get(params.id ?? '')
    if (!call) {
      socket.send(JSON.stringify({ type: 'call_ended' }))
      return socket.close()
    }
    call.sockets++
    if (call.answeredAt && call.leftAt) call.answeredAt += now() - call.leftAt
    call.leftAt = undefined
    socket.on('close', () => {
      call.sockets--
      if (call.sockets === 0) call.leftAt = now()
      waitFor(params.id ?? '', call)
    })
    const talk: { from: string; text: string }[] = []
    answerCall(socket, {
      answer(heard) {
        const text = dropNarration(speech.say(call.user, call.agent, talk, { heard }))
        state.phone.noteSpoken(call.user.id, call.agent.id, heard)
        talk.push({ from: 'user', text: heard }, { from: call.agent.id, text })
        return text
      },
      remaining: () => Math.max(0, call.user.purse.voice - secondsOf(call)),
      hasTrouble: (trouble) => faults.take('GET', `/call-sockets/${trouble}`) !== undefined,
      // the app connects while the phone is still ringing, so the call only counts as answered now
      onListening: () => {
        call.answeredAt ??= now()
      },
      onUsedUp: () => end(params.id ?? '', call),
    })
  })
}
