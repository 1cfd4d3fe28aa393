import { stateHolder } from '@/core/holders'
import { createSoundPlayer } from '@/core/media/soundPlayer'
import { readCardText } from '@/shared/messageText/cardText'
import { outboxFor } from '@/shared/outbox'
import { showInAppBanner, showSnack, tellFailure } from '@/ui/feedback'
import { requestSpeech } from './api'
import type { ChatStore } from './chatStore'
import type { ChatMessage } from './records/message'

export interface ReadAloudState {
  readonly messageId: string
  readonly phase: 'idle' | 'loading' | 'playing'
}

/** Speech costs energy. Without a clear answer, the next tap repeats the request and isn't paid again. */
const speeches = outboxFor('speech', { endsWithRefusal: true, isMeantOnce: true })

const SILENT: ReadAloudState = { messageId: '', phase: 'idle' }
const FAILED = '语音生成失败，请稍后重试'

/** The service's messages are too technical for users, except those about the network. */
function voiceErrorText(reason: string): string {
  if (reason.includes('音色') || reason.includes('语音未配置')) return '这个智能体还没有配置音色，暂时无法播放语音'
  if (reason.includes('能量不足')) return '能量不足，暂时无法生成语音'
  return reason.includes('网络') || reason.includes('超时') ? reason : FAILED
}

/** Reads the agent's replies in its own voice, one at a time. */
export function createReadAloud(chat: ChatStore) {
  const { agentId, agent, state, page } = chat
  const readingAloud = stateHolder(SILENT)
  const player = createSoundPlayer(page, { kind: 'voice' })
  player.state.watch(({ phase }) => {
    if (phase === 'idle' && readingAloud.get().phase === 'playing') readingAloud.set(SILENT)
  })
  /** The text of the reply that is being read. */
  let spoken = ''
  // Stop if the message was deleted, because its stop button is gone, or if its text was replaced.
  state.watch(({ messages }) => {
    const { messageId, phase } = readingAloud.get()
    if (phase === 'idle' || messages.some(({ id, content }) => id === messageId && content === spoken)) return
    readingAloud.set(SILENT)
    player.stop()
  })

  /** Speech is only requested once for each message. Afterwards the message contains its URL. */
  async function fetchVoice({ id, content, voiceUrl }: ChatMessage): Promise<string> {
    if (voiceUrl) return voiceUrl
    const draft = { place: agentId, key: `${id} ${content}` }
    const address = await speeches.send(draft, (entry) => requestSpeech(agentId, id, readCardText(content), entry.id))
    const message = state.get().messages.find((known) => known.id === id)
    if (message?.content === content) chat.replaceMessage(id, { ...message, voiceUrl: address })
    return address
  }

  async function readAloud(message: ChatMessage): Promise<void> {
    if (!agent.get().hasVoice) {
      showInAppBanner({ title: '暂时无法播放', message: '这个智能体还没有配置音色。', icon: 'volume_off' })
      return
    }
    const { messageId, phase } = readingAloud.get()
    if (messageId === message.id && phase === 'loading') return
    readingAloud.set(SILENT)
    player.stop()
    if (messageId === message.id && phase === 'playing') return
    const mine: ReadAloudState = { messageId: message.id, phase: 'loading' }
    spoken = message.content
    readingAloud.set(mine)
    // The answer is useless if the user has left or tapped another reply.
    const isWanted = () => page.alive && readingAloud.get() === mine
    try {
      const address = await fetchVoice(message)
      if (!isWanted()) return
      const isPlaying = await player.play(address)
      if (isWanted()) readingAloud.set(isPlaying ? { ...mine, phase: 'playing' } : SILENT)
    } catch (error) {
      if (!isWanted()) return
      readingAloud.set(SILENT)
      tellFailure(error, FAILED, (reason) => showSnack(voiceErrorText(reason), { seconds: 2 }))
    }
  }

  return { readingAloud, readAloud }
}
