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
  /** Lines whose voice is asked for or made. */
  readonly busy: ReadonlySet<string>
  /** The line that is heard; empty while there is none. */
  readonly playing: string
}

export interface PaidVoice {
  readonly state: Watchable<PaidVoiceState>
  /** Plays the line from its start. Several may be asked for at once; the last one to come is heard. */
  play(lineId: string): Promise<void>
  /** What a tap does where one voice counts: it stops the line that is heard, and waits while another is on its way. */
  toggle(lineId: string): Promise<void>
  stop(): void
}

interface PaidVoiceInputs {
  roadOf(lineId: string): VoiceRoad
  /** Shows the price; `askVoiceCost` is a sheet for it. */
  confirm(quote: VoiceQuote): Promise<boolean>
  /** Where the page shows its words; a toast at the bottom unless given. */
  tell?: (text: string) => void
}

const ENERGY_SHORT = 40201

/** A repeat under the same id is never paid again, also after a restart. */
const voices = outboxFor('line voice')

/**
 * Speech of single lines, made only when somebody wants to hear them: the first tap asks for the price, has it confirmed,
 * has the voice made and plays it; from then on it costs nothing. Whoever leaves meanwhile finds it made.
 */
export function createPaidVoice(
  page: Pick<Page, 'alive' | 'onClose'>,
  { roadOf, confirm, tell = showToast }: PaidVoiceInputs,
): PaidVoice {
  const state = stateHolder<PaidVoiceState>({ busy: new Set(), playing: '' })
  const player = createSoundPlayer(page, { kind: 'voice' })
  const addresses = new Map<string, string>()
  /** Also while the price is being confirmed, when nothing shows as busy. */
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
      // it may be paid for all the same
      if (!made.audioUrl) throw new UnclearAnswerError('语音结果暂未就绪')
      return made
    })
    void energyOverview.refresh()
    return audioUrl
  }

  /** Nothing when there is no voice to play, and the user knows why. */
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
    // only now: it has just dropped the last one, or failed already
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
      // the service may know a better one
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
