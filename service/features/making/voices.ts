/*
 * Lists fixed voices and music and pretends to mix voices. Mixing only checks that a voice was
 * chosen, waits briefly and returns a new address; the weights, speed and text don't affect it.
 */
import { pause, refuse } from '../../http/answers'
import type { Service } from '../../server'

const VOICES = ['清澈少年', '温柔学姐', '低沉大叔', '元气少女', '冷淡御姐', '沙哑旅人', '甜软奶音', '磁性旁白']

const MUSIC: [name: string, tags: string[]][] = [
  ['雨落屋檐', ['安静', '雨声']],
  ['夜航', ['安静', '电子']],
  ['旧唱片', ['怀旧']],
  ['风过麦田', ['轻快', '吉他']],
  ['第七封信', ['怀旧', '钢琴']],
  ['无人车站', []],
]

/** Voices and music for agents. Users can mix voices. */
export default function addVoices({ get, post, state }: Service) {
  // Ids and file names come from the position, so the first voice is V01 with 1.mp3. Reordering
  // VOICES would give existing ids other voices.
  get('/voice/getVoice', () =>
    VOICES.map((name, index) => ({
      voice_id: `V0${index + 1}`,
      voice_name: name,
      voice_url: `/media/voices/${index + 1}.mp3`,
    })),
  )

  const MIX = { voiceWeightList: 'list', speed: 'number', pitch: 'int', text: 'text' } as const
  post('/voice/tryTTSVip', { body: MIX }, async ({ body }) => {
    // Refused before the wait, so an empty mix fails at once.
    if (body.voiceWeightList.length === 0) throw refuse(400, '请先选择音色')
    await pause(600)
    return `/media/voices/mix-${state.nextId()}.mp3`
  })

  get('/model/getBackgroundMusic', () =>
    MUSIC.map(([name, tags], index) => ({
      id: index + 1,
      background_music_name: name,
      background_music_url: `/media/music/${index + 1}.mp3`,
      tags: tags.map((tag) => ({ name: tag })),
    })),
  )
}
