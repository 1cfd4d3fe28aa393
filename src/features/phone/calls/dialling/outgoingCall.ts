import { apiErrorTextOr, hasCode } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { createSoundPlayer } from '@/core/media/soundPlayer'
import { type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import type { PhoneContact } from '@/shared/phoneContacts'
import { assetUrl } from '@/ui/assetUrl'
import { preparePhoneCall } from '../api'
import { MicrophoneMissing } from '../audio/microphone'
import { type CallLine, openCallLine } from '../line/callLine'
import { showVoiceTimeDialog } from '../voiceTimeDialog'

export interface OutgoingCallState {
  readonly status: 'dialing' | 'connecting' | 'failed' | 'unavailable'
  readonly text: string
  /** The agent with this number; undefined until it is known. */
  readonly contact: PhoneContact | undefined
}

const NUMBER_UNKNOWN = 42204
const VOICE_TIME_SHORT = 40202
/** The phone rings at least this long, even if the service answers faster. Otherwise it wouldn't feel like a call. */
const LEAST_RINGING_MS = 2200
const TONE_WITHIN_MS = 8000

const pause = (milliseconds: number) => new Promise<void>((done) => setTimeout(done, milliseconds))

const TOOLS = {
  preparePhoneCall,
  openCallLine,
  showVoiceTimeDialog,
  /** Resolves when the call has ended. */
  openCall: (contact: PhoneContact, phoneNumber: string, line: CallLine): Promise<unknown> =>
    router.push('/simPhoneAiCall', {
      model_id: contact.agentId,
      agent_name: contact.name,
      avatar_url: contact.avatarUrl,
      phone_number: phoneNumber,
      prewarm: line,
    }),
}

/** Dials a number. While the phone is ringing, it looks up the agent and opens the connection. */
export function createOutgoingCall(
  page: Pick<Page, 'alive' | 'onClose' | 'close'>,
  phoneNumber: string,
  tools = TOOLS,
) {
  const state = stateHolder<OutgoingCallState>({ status: 'dialing', text: '正在呼叫...', contact: undefined })
  const ringing = createSoundPlayer(page, { kind: 'effect', loop: true, playsBehind: true })
  const tone = createSoundPlayer(page, { kind: 'effect', playsBehind: true })
  const startedAt = performance.now()
  const ringLongEnough = () => pause(LEAST_RINGING_MS - (performance.now() - startedAt))
  let line: CallLine | undefined
  let isOver = false

  /** Nobody has this number: plays the whole announcement that says so, then closes the page. */
  async function playUnavailable() {
    state.patch({ status: 'unavailable', text: '空号' })
    const heard = new Promise<void>((done) => {
      tone.state.watch(({ phase }) => phase === 'idle' && done())
    })
    const began = await tone.play(assetUrl('assets/audio/phone_number_unavailable.wav') ?? '').catch(() => false)
    await (began ? Promise.race([heard, pause(TONE_WITHIN_MS)]) : pause(3000))
    await pause(350)
    if (!isOver) page.close(false)
  }

  async function fail(error: unknown) {
    await ringLongEnough()
    if (isOver) return
    ringing.stop()
    // the page stays open, because the user can fix this
    if (error instanceof MicrophoneMissing) return state.patch({ status: 'failed', text: error.message })
    const message = apiErrorTextOr(error, '呼叫失败')
    if (hasCode(error, NUMBER_UNKNOWN) || message.includes('空号')) return playUnavailable()
    if (hasCode(error, VOICE_TIME_SHORT)) {
      state.patch({ status: 'failed', text: '语音时长不足' })
      // the user may have bought voice time and can dial again
      if ((await tools.showVoiceTimeDialog(message)) && !isOver) page.close(false)
      return
    }
    state.patch({ status: 'failed', text: message })
    await pause(1800)
    if (!isOver) page.close(false)
  }

  async function dial() {
    const contact = await tools.preparePhoneCall(phoneNumber)
    if (isOver) return
    const opened = tools.openCallLine(contact.agentId, 'PHONE')
    line = opened
    await Promise.all([ringLongEnough(), opened.ready])
    if (isOver) return
    ringing.stop()
    state.set({ status: 'connecting', text: '正在接通...', contact })
    opened.startListening()
    await pause(320)
    if (isOver) return
    // from now on the call's page is responsible for the connection
    line = undefined
    try {
      await tools.openCall(contact, phoneNumber, opened)
    } finally {
      // if the call's page couldn't open, nothing else would end the call, and it would use up voice time
      opened.end('USER_HANGUP')
    }
    if (!isOver) page.close(true)
  }

  function end(reason: 'USER_HANGUP' | 'CONNECTION_FAILED') {
    isOver = true
    line?.end(reason)
    line = undefined
    ringing.stop()
    tone.stop()
  }

  page.onClose(() => end('CONNECTION_FAILED'))
  // the call continues without a tone if it can't be played
  ringing.play(assetUrl('assets/audio/phone_ringback.wav') ?? '').catch(console.debug)
  dial().catch((error: unknown) => {
    line?.end('CONNECTION_FAILED')
    line = undefined
    return fail(error)
  })

  return {
    state: state as Watchable<OutgoingCallState>,
    hangUp() {
      if (isOver) return
      haptic('medium')
      end('USER_HANGUP')
      page.close(false)
    },
  }
}
