import { hasCode } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { createSoundPlayer } from '@/core/media/soundPlayer'
import { type Page, rememberUserPage } from '@/core/router'
import { showToast, tellFailure } from '@/ui/feedback'
import { energyOverview } from '../energy'
import { showEnergyShortageDialog } from '../energyShortage'
import { outboxFor, UnclearAnswerError } from '../outbox'
import { fetchVoiceQuote, makeVoice, type VoiceQuote, type VoiceRoad } from './api'

export interface PaidVoiceState {
  /** Lines whose speech is being loaded or made. */
  readonly busy: ReadonlySet<string>
  /** The line that is playing, or an empty text. */
  readonly playing: string
}

export interface PaidVoice {
  readonly state: Watchable<PaidVoiceState>
  /** Plays the line from its start. If several lines are requested, each one replaces the last when it is ready. */
  play(lineId: string): Promise<void>
  /**
   * For pages with a single play button at a time: stops the line if it is playing. Ignores taps while another line is
   * being prepared.
   */
  toggle(lineId: string): Promise<void>
  stop(): void
}

interface PaidVoiceInputs {
  roadOf(lineId: string): VoiceRoad
  /** Shows the price; `askVoiceCost` is a sheet for it. */
  confirm(quote: VoiceQuote): Promise<boolean>
  /** Shows a message to the user. By default a toast. */
  tell?: (text: string) => void
}

const ENERGY_SHORT = 40201

/** If an answer gets lost, the next request has the same id and isn't paid again, even after a restart. */
const voices = outboxFor('line voice')

/**
 * Speech of single lines, which is made on demand. The first tap loads the price, lets the user confirm it, has the
 * speech made and plays it. After that the line is free. If the user leaves meanwhile, the speech is ready at the next
 * visit.
 */
export function createPaidVoice(
  page: Pick<Page, 'alive' | 'onClose'>,
  { roadOf, confirm, tell = showToast }: PaidVoiceInputs,
): PaidVoice {
  const state = stateHolder<PaidVoiceState>({ busy: new Set(), playing: '' })
  const player = createSoundPlayer(page, { kind: 'voice' })
  const addresses = new Map<string, string>()
  /** Lines that are being prepared. Unlike `busy`, this includes the time in which the user confirms the price. */
  const asked = new Set<string>()

  player.state.watch(({ phase }) => {
    if (phase === 'idle' && state.get().playing) state.patch({ playing: '' })
  })

  async function work<T>(lineId: string, task: Promise<T>): Promise<T> {
    state.set((now) => ({ ...now, busy: new Set([...now.busy, lineId]) }))
    try {
      return await task
    } finally {
      state.set((now) => ({ ...now, busy: new Set([...now.busy].filter((id) => id !== lineId)) }))
    }
  }

  async function make(road: VoiceRoad, { energyCost }: VoiceQuote): Promise<string> {
    const { audioUrl } = await voices.send({ place: road.path, key: '' }, async ({ id }) => {
      const made = await makeVoice(road, energyCost, id)
      // it may have been paid anyway
      if (!made.audioUrl) throw new UnclearAnswerError('语音结果暂未就绪')
      return made
    })
    void energyOverview.refresh()
    return audioUrl
  }

  /** Returns undefined if there is nothing to play. The user has been told why. */
  async function findAddress(lineId: string): Promise<string | undefined> {
    const road = roadOf(lineId)
    const isThere = rememberUserPage()
    const quote = await work(lineId, fetchVoiceQuote(road))
    if (!page.alive || !isThere()) return undefined
    if (!quote.available) tell('这个智能体还没有配置音色')
    else if (quote.generated && quote.audioUrl) return quote.audioUrl
    else if (quote.processing) tell('语音正在生成，请稍等一下')
    else if ((await confirm(quote)) && page.alive) return work(lineId, make(road, quote))
    return undefined
  }

  async function start(lineId: string, address: string) {
    const started = player.play(address)
    // only now, because `play` first stops the last line, which resets `playing`. It may also have failed already
    if (player.state.get().phase !== 'idle') state.patch({ playing: lineId })
    await started
  }

  function tellProblem(error: unknown) {
    if (hasCode(error, ENERGY_SHORT)) void showEnergyShortageDialog('当前能量不足，暂时无法生成语音。')
    else tellFailure(error, '语音播放失败', tell)
  }

  async function play(lineId: string) {
    if (asked.has(lineId)) return
    asked.add(lineId)
    try {
      const address = addresses.get(lineId) ?? (await findAddress(lineId))
      if (!address || !page.alive) return
      addresses.set(lineId, address)
      await start(lineId, address)
    } catch (error) {
      // the URL may have expired, so the next try loads it again
      addresses.delete(lineId)
      if (page.alive) tellProblem(error)
    } finally {
      asked.delete(lineId)
    }
  }

  return {
    state,
    play,
    stop: player.stop,
    async toggle(lineId) {
      const { playing } = state.get()
      const address = addresses.get(lineId)
      if (playing === lineId && address) await player.toggle(address)
      else if (asked.size === 0) {
        player.stop()
        await play(lineId)
      }
    },
  }
}
