/*
 * Tests the voice mixer, the music picker and the tag picker through their methods and state,
 * without drawing a page. Requests are answered by the test service, and sound comes from a fake
 * element, so playing needs neither a network nor a real audio device. The tests call the pickers
 * in the order in which a user would tap, and many expectations depend on the steps before them.
 */
import { afterEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { NO_VOICE } from '@/shared/records/voiceMix'
import { toastSlot } from '@/ui/feedback/slots'
import { createMusicPicker, formatPlace, musicTags, visibleMusic } from './music/musicPicker'
import { createTagPicker, presetTagGroups } from './tags/tagPicker'
import { createVoiceMixer, mixSignature } from './voice/voiceMixer'

const app = runTestService()

const closings: (() => void)[] = []
afterEach(() => {
  // splice empties the list as it returns it, so no listener is called again after a later test.
  for (const close of closings.splice(0)) close()
})
const page = { alive: true, onClose: (listener: () => void) => closings.push(listener) } as never

/**
 * Playing succeeds at once and no events are sent, so position and duration stay as they are set
 * here.
 */
class FakeSound extends EventTarget {
  src = ''
  paused = true
  currentTime = 0
  duration = 9
  async play() {}
  pause() {}
  removeAttribute() {}
}
const tools = {
  makeElement: () => new FakeSound() as unknown as HTMLAudioElement,
  findFile: async (url: string) => {
    // Lets a test choose a failing sound by its URL alone.
    if (url.includes('broken')) throw new Error('no sound')
    return url
  },
}

/**
 * The bodies of the trial requests in the order sent. Their number shows whether a sample was
 * generated again.
 */
const trials = () => app.service.seen.filter(({ path }) => path === '/voice/tryTTSVip').map(({ body }) => body)

test('a voice mix holds up to four voices, and its sample is only generated again if a setting changes', async () => {
  const mixer = createVoiceMixer(page, NO_VOICE, tools)
  const read = () => mixer.state.get()
  await expect.poll(() => read().voices.length).toBe(8)
  // No voice is chosen yet, so this must not send a request. The count of one further down relies
  // on that.
  await mixer.toggleTrial()
  // The fifth voice is refused and the first four stay.
  for (const { voiceId } of read().voices.slice(0, 5)) mixer.toggle(voiceId)
  expect(read().weights.map(({ voiceId }) => voiceId)).toEqual(['V01', 'V02', 'V03', 'V04'])
  for (const id of ['V02', 'V03', 'V04']) mixer.remove(id)
  mixer.setPitch(-2)
  // Voice with weight, then speed with two decimals, then pitch.
  expect(mixSignature(read())).toBe('V01:50|1.00|-2')

  await mixer.toggleTrial()
  expect(mixer.trialSound.get().phase).toBe('playing')
  // With unchanged settings, these three taps must reuse the sample that is already there.
  await mixer.toggleTrial()
  await mixer.toggleTrial()
  await mixer.toggleTrial()
  expect(trials()).toHaveLength(1)
  mixer.setWeight('V01', 80)
  await mixer.toggleTrial()
  expect(trials()[1]).toMatchObject({ voiceWeightList: [{ voice_id: 'V01', weight: 80 }], speed: 1, pitch: -2 })
  await mixer.toggleTrial()

  // Only the next trial request is refused. The new speed below makes a new sample necessary, so
  // that request is sure to be made.
  app.service.faults.add({ path: '/voice/tryTTSVip', times: 1, refuse: { code: 500, message: '忙' } })
  mixer.setSpeed(1.5)
  await mixer.toggleTrial()
  expect(read()).toMatchObject({ generating: false, errorText: '试听请求出错' })
  expect(mixer.trialSound.get().phase).toBe('idle')
  // A failed trial leaves the chosen settings alone.
  expect(mixer.result()).toEqual({ weights: [{ voiceId: 'V01', weight: 80 }], speed: 1.5, pitch: -2 })
})

test("the sample of a voice mix can be played again after its sound couldn't be loaded", async () => {
  // Here the service delivers an address, but the sound behind it can't be found until this is
  // switched off.
  let isGone = true
  const findFile = async (url: string) => {
    if (isGone) throw new Error('no sound')
    return url
  }
  const mixer = createVoiceMixer(
    page,
    { ...NO_VOICE, weights: [{ voiceId: 'V01', weight: 50 }] },
    { ...tools, findFile },
  )
  await mixer.toggleTrial()
  expect(mixer.state.get().errorText).toBe('试听请求出错')
  isGone = false
  await mixer.toggleTrial()
  expect([mixer.trialSound.get().phase, mixer.state.get().errorText]).toEqual(['playing', undefined])
})

test('music can be filtered, played and selected', async () => {
  // No track has the id 99, so the result is undefined until another one is selected.
  const picker = createMusicPicker(page, '99', tools)
  await expect.poll(() => picker.state.get().loading).toBe(false)
  const { tracks } = picker.state.get()
  const [first, second] = tracks
  if (!first || !second) throw new Error('no music')
  expect(musicTags(tracks)).toHaveLength(7)
  picker.filter('怀旧')
  expect(visibleMusic(picker.state.get()).map(({ name }) => name)).toEqual(['旧唱片', '第七封信'])
  picker.filter('怀旧')
  // Without a tag the very same array is returned, not a copy.
  expect(visibleMusic(picker.state.get())).toBe(tracks)

  await picker.togglePreview(first)
  await picker.togglePreview(first)
  expect([picker.sound.get().phase, picker.state.get().previewId]).toEqual(['paused', '1'])
  await picker.togglePreview(second)
  expect([picker.sound.get().phase, picker.state.get().previewId]).toEqual(['playing', '2'])

  // the selected track is no longer available
  expect(picker.result()).toBeUndefined()
  picker.select(second.id)
  expect(picker.result()).toBe(second)
  picker.select('')
  expect(picker.result()?.name).toBe('无背景音乐')
  // A failed preview sets the error text but doesn't touch the selection.
  await picker.togglePreview({ ...first, id: 'x', url: 'https://a/broken.mp3' })
  expect(picker.state.get()).toMatchObject({ errorText: '播放失败，请重试', selectedId: '' })
  // Fractions are cut off: 185 seconds are 3 minutes and 5 seconds.
  expect([formatPlace(185.9), formatPlace(0)]).toEqual(['03:05', '00:00'])
})

test('the user can select up to eight different tags', () => {
  const [{ tags }] = presetTagGroups
  const picker = createTagPicker([])
  const names = () => picker.state.get().selected.map(({ name }) => name)
  const type = (text: string) => {
    picker.setInput(text)
    return picker.submit()
  }
  // Six presets leave room for exactly two typed tags.
  for (const tag of tags.slice(0, 6)) picker.toggle(tag)
  expect([type(' 温柔 '), toastSlot.get()?.text]).toEqual([false, '该标签已存在'])
  // Blank text is refused, and so are five emoji, which are ten code units long. The last two tags
  // fill the list.
  expect([type('   '), type('😀😀😀😀😀'), type(' 雨天 '), type('旧书')]).toEqual([false, false, true, true])
  expect([names().slice(-2), picker.state.get().input]).toEqual([['雨天', '旧书'], ''])
  // Tags added within the same millisecond must still get different keys.
  expect(new Set(picker.state.get().selected.map(({ key }) => key)).size).toBe(8)
  expect([type('第九个'), toastSlot.get()?.text]).toEqual([false, '最多只能添加 8 个标签'])
  // With eight selected, another preset is ignored, while a selected one can still be taken back.
  picker.toggle(tags[7] as never)
  expect(names()).toHaveLength(8)
  picker.toggle(tags[0] as never)
  expect(names()).toHaveLength(7)
  picker.setInput('没点添加')
  // finish adds the typed text as the eighth tag, so names() already contains it and is cut to
  // seven here.
  expect(picker.finish().map(({ name }) => name)).toEqual([...names().slice(0, 7), '没点添加'])
})

test('a saved tag whose id the service has changed is still the preset with its name', () => {
  const picker = createTagPicker([{ key: '温柔', name: '温柔' }])
  // Toggling removes the tag, because the saved key was replaced by the preset's when the picker
  // was created.
  picker.toggle({ key: 'p_1', name: '温柔' })
  expect(picker.state.get().selected).toEqual([])
})

test('what the user has chosen or typed counts as a change, until it is taken back', () => {
  const warm = { key: 'p_1', name: '温柔' }
  const picker = createTagPicker([warm])
  picker.setInput('旧书')
  expect(picker.isChanged()).toBe(true)
  picker.setInput('')
  expect(picker.isChanged()).toBe(false)
  picker.toggle(warm)
  expect(picker.isChanged()).toBe(true)
  const given = { ...NO_VOICE, weights: [{ voiceId: 'V01', weight: 50 }] }
  const mixer = createVoiceMixer(page, given, tools)
  mixer.setWeight('V01', 80)
  expect(mixer.isChanged()).toBe(true)
  // Going back to the given weight counts as unchanged, so values are compared, not edits.
  mixer.setWeight('V01', 50)
  expect(mixer.isChanged()).toBe(false)
})
