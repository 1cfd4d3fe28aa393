import { ApiException, apiGet, apiPost, raisingCall } from '@/core/api'
import { type JsonObject, readObjectList, readRawText, readText } from '@/core/json'
import { requireId } from '@/core/requireId'
import type { BackgroundMusic } from '@/shared/records/backgroundMusic'
import { type VoiceMixSettings, voiceWeightToJson } from '@/shared/records/voiceMix'

/** The data must be a list: without one the service has not really answered. */
async function fetchList<T>(call: Promise<unknown>, read: (object: JsonObject) => T): Promise<T[]> {
  const data = await call
  if (!Array.isArray(data)) throw new ApiException('加载失败，请稍后重试')
  return readObjectList(data, read)
}

export const fetchBackgroundMusic = (): Promise<BackgroundMusic[]> =>
  fetchList(raisingCall('加载失败，请稍后重试', apiGet('/model/getBackgroundMusic')), (music) => ({
    id: readRawText(music.id),
    name: readRawText(music.background_music_name),
    url: readRawText(music.background_music_url),
    tags: readObjectList(music.tags, ({ name }) => readRawText(name)),
  }))

export interface VoiceOption {
  readonly voiceId: string
  readonly name: string
  /** A short recording of it. */
  readonly sampleUrl: string
}

export const fetchVoices = (): Promise<VoiceOption[]> =>
  fetchList(raisingCall('加载失败，请稍后重试', apiGet('/voice/getVoice')), (voice) => ({
    voiceId: requireId(voice.voice_id),
    name: readText(voice.voice_name, '未命名音色'),
    sampleUrl: readText(voice.voice_url),
  }))

/** Has the mixed voice speak, and answers the address of the sound. */
export async function requestVoiceTrial({ weights, speed, pitch }: VoiceMixSettings): Promise<string> {
  const body = { voiceWeightList: weights.map(voiceWeightToJson), speed, pitch, text: '宝贝，今天你想去哪里玩呀？' }
  const address = await raisingCall('试听请求出错', apiPost('/voice/tryTTSVip', { body }))
  if (typeof address !== 'string' || !address) throw new ApiException('试听请求出错')
  return address
}
