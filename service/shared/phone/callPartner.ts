import type { WebSocket } from 'ws'
import { asJsonObject } from '@/core/json'

const RATE = 16_000

/** Returns a tone as a WAV file. Each piece of speech has a different pitch, so that listeners can tell them apart. */
function tone(pitch: number, ms: number): Buffer {
  const samples = Math.round((RATE * ms) / 1000)
  const file = Buffer.alloc(44 + samples * 2)
  file.write('RIFF', 0)
  file.writeUInt32LE(36 + samples * 2, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(RATE, 24)
  file.writeUInt32LE(RATE * 2, 28)
  file.writeUInt16LE(2, 32)
  file.writeUInt16LE(16, 34)
  file.write('data', 36)
  file.writeUInt32LE(samples * 2, 40)
  for (let at = 0; at < samples; at++) {
    const fade = Math.min(1, at / 200, (samples - at) / 200)
    file.writeInt16LE(Math.round(5000 * fade * Math.sin((2 * Math.PI * pitch * at) / RATE)), 44 + at * 2)
  }
  return file
}

function isLoud(frame: Buffer): boolean {
  let sum = 0
  for (let at = 0; at + 1 < frame.length; at += 2) sum += frame.readInt16LE(at) ** 2
  return Math.sqrt((2 * sum) / frame.length) > 600
}

/** The stand-in can't recognize speech. It acts as if the user had said one of these. */
const HEARD = [
  '你在吗',
  '今天有点累',
  '讲个故事吧',
  '外面好像下雨了',
  '你吃饭了吗',
  '没什么',
  '我有点想你',
  '谢谢你陪我',
]
const PIECE_MS = 700

/** What can go wrong in a call. Faults with these names cause it. */
export type CallTrouble = 'busy' | 'deaf' | 'slow' | 'endless' | 'twice' | 'fails'

interface CallPartner {
  /** Seconds of voice time that are left. */
  remaining(): number
  hasTrouble(trouble: CallTrouble): boolean
  answer(heard: string): string
  /** Called when the app is ready to send the user's voice. */
  onListening(): void
  /** Called when the voice time is used up. */
  onUsedUp(): void
}

/**
 * The other end of a call. It takes loud sound for speech, waits for a pause and answers in tones. It also answers
 * after some seconds of silence, because many microphones record nothing.
 */
export function answerCall(socket: WebSocket, { remaining, hasTrouble, answer, onListening, onUsedUp }: CallPartner) {
  const send = (type: string, fields = {}) => socket.send(JSON.stringify({ type, ...fields }))
  const timers = new Set<NodeJS.Timeout>()
  let turn = 0
  let isListening = false
  let loud = 0
  let quiet = 0

  const silence = () => {
    for (const timer of timers) clearTimeout(timer)
    timers.clear()
  }
  const after = (ms: number, run: () => void) => void timers.add(setTimeout(run, ms))

  function reply() {
    const heard = HEARD[turn % HEARD.length] ?? ''
    // clause by clause
    const said = answer(heard).match(/[^，。！？…]+[，。！？…]*/g) ?? []
    const ids = { roundId: `round-${++turn}`, turnId: `turn-${turn}` }
    isListening = false
    send('asr_final', { text: heard })
    send('asr_result', { text: heard, turnId: ids.turnId })
    send('ai_thinking')
    if (hasTrouble('fails')) return send('call_error', { message: '对方没有听清，请再说一次' })
    const isSlow = hasTrouble('slow')
    const copies = hasTrouble('twice') ? 2 : 1
    after(300, () => send('ai_stream_started'))
    said.forEach((text, chunkIndex) => {
      after(500 + chunkIndex * (isSlow ? 3000 + PIECE_MS : 250), () => {
        send('ai_reply_chunk', { ...ids, chunkIndex, text })
        send('tts_chunk_processing')
        const sound = tone(260 + 60 * ((turn + chunkIndex) % 6), PIECE_MS).toString('base64')
        const piece = { ...ids, chunkIndex, text, audioDurationMs: PIECE_MS, audio_b64: sound, mime: 'audio/wav' }
        for (let copy = 0; copy < copies; copy++) send('call_audio_chunk_ready', piece)
      })
    })
    if (isSlow || hasTrouble('endless')) return
    after(600 + said.length * 250, () => {
      send('ai_reply_completed', { ...ids, text: said.join('') })
      send('call_audio_stream_end', { ...ids, totalChunks: said.length })
    })
  }

  function hear(frame: Buffer) {
    if (!isListening) return
    const wasLoud = isLoud(frame)
    if (wasLoud) send('asr_interim', { text: HEARD[turn % HEARD.length]?.slice(0, 2) })
    loud += wasLoud ? 1 : 0
    quiet = wasLoud ? 0 : quiet + 1
    // it also interrupts users who never pause
    if ((loud >= 3 && quiet >= 6) || loud >= 25 || quiet >= 40) reply()
  }

  const clock = setInterval(() => {
    if (remaining() > 0) return
    clearInterval(clock)
    silence()
    send('voice_time_exhausted', { message: '本次通话已用完语音时长，购买语音卡后即可继续通话。' })
    onUsedUp()
  }, 1000)
  socket.on('close', () => {
    clearInterval(clock)
    silence()
  })
  socket.on('message', (data, isBinary) => {
    if (isBinary) return hear(data as Buffer)
    const { type, roundId } = asJsonObject(JSON.parse(String(data))) ?? {}
    if (type === 'interrupt') {
      silence()
      send('call_round_interrupted', { roundId })
    }
    if (type === 'asr_stop') isListening = false
    if (type !== 'asr_start') return
    onListening()
    if (hasTrouble('busy')) return send('asr_busy')
    if (hasTrouble('deaf')) return send('asr_error')
    ;[isListening, loud, quiet] = [true, 0, 0]
    send('asr_starting')
    send('asr_ready', { remainingVoiceSeconds: remaining() })
  })
  send('call_socket_connected')
}
