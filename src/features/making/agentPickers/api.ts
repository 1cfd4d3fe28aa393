/*
 * Fetches what the pickers offer and turns the service's field names into the app's records. Both
 * lists go through askList with the same failure text, while the voice trial sends the current mix
 * and yields an address to play.
 */
import { ApiException, apiGet, apiPost, askList, raisingCall } from '@/core/api'
import { readObjectList, readRawText, readText } from '@/core/json'
import { requireId } from '@/core/requireId'
import type { BackgroundMusic } from '@/shared/records/backgroundMusic'
import { type VoiceMixSettings, voiceWeightToJson } from '@/shared/records/voiceMix'

const FAILED = '加载失败，请稍后重试'

export const fetchBackgroundMusic = async (): Promise<BackgroundMusic[]> =>
  readObjectList(await askList(FAILED, apiGet('/model/getBackgroundMusic')), (music) => ({
    id: readRawText(music.id),
    name: readRawText(music.background_music_name),
    url: readRawText(music.background_music_url),
    tags: readObjectList(music.tags, ({ name }) => readRawText(name)),
  }))

export interface VoiceOption {
  readonly voiceId: string
  readonly name: string
  /** A short recording of the voice. */
  readonly sampleUrl: string
}

/**
 * The id goes through requireId because a mix refers to voices by it, whereas a missing name gets
 * a placeholder.
 */
export const fetchVoices = async (): Promise<VoiceOption[]> =>
  readObjectList(await askList(FAILED, apiGet('/voice/getVoice')), (voice) => ({
    voiceId: requireId(voice.voice_id),
    name: readText(voice.voice_name, '未命名音色'),
    sampleUrl: readText(voice.voice_url),
  }))

/** Lets the mixed voice speak a sentence. Returns the URL of the sound. */
export async function requestVoiceTrial({ weights, speed, pitch }: VoiceMixSettings): Promise<string> {
  const body = { voiceWeightList: weights.map(voiceWeightToJson), speed, pitch, text: '宝贝，今天你想去哪里玩呀？' }
  const address = await raisingCall('试听请求出错', apiPost('/voice/tryTTSVip', { body }))
  // An empty or non-text reply becomes the same exception text as a failed request, so callers
  // need only one failure path.
  if (typeof address !== 'string' || !address) throw new ApiException('试听请求出错')
  return address
}
