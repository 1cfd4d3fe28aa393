import {
  AudioBufferSource,
  BlobSource,
  BufferTarget,
  CanvasSource,
  Input,
  MovOutputFormat,
  MP4,
  Output,
  Quality,
} from 'mediabunny'
import { expect, test } from 'vitest'
import { compressVideo } from './compressVideo'

const quality = new Quality('low')

/** Makes a video like that of a phone: stored sideways, with sound and 25 frames per second. */
async function film(seconds: number): Promise<File> {
  const canvas = new OffscreenCanvas(1920, 1080)
  const target = new BufferTarget()
  const output = new Output({ format: new MovOutputFormat(), target })
  const [pictures, sound] = [
    new CanvasSource(canvas, { codec: 'avc', quality }),
    new AudioBufferSource({ codec: 'opus', quality }),
  ]
  output.addVideoTrack(pictures, { rotation: 90 })
  output.addAudioTrack(sound)
  output.setMetadataTags({ comment: '31.23, 121.47' })
  await output.start()
  const context = canvas.getContext('2d')
  for (let place = 0; place < seconds * 25; place++) {
    context?.fillRect(place * 20, place * 10, 200, 200)
    await pictures.add(place / 25, 1 / 25)
  }
  await sound.add(new AudioBuffer({ length: seconds * 48_000, sampleRate: 48_000 }))
  await output.finalize()
  return new File([target.buffer ?? ''], 'IMG_0001.MOV')
}

test('a video is compressed to 720p without sound, keeps its orientation, and reports the progress', async () => {
  const video = await film(1)
  const percents: number[] = []
  const { signal } = new AbortController()
  const work = compressVideo(video, (percent) => percents.push(percent), signal)
  await expect(compressVideo(video, () => {}, signal)).rejects.toThrow()
  const copy = await work
  if (!copy) throw new Error('no copy')
  expect([copy.name, copy.type]).toEqual(['IMG_0001.mp4', 'video/mp4'])

  const input = new Input({ source: new BlobSource(copy), formats: [MP4] })
  const track = await input.getPrimaryVideoTrack()
  const { packetCount } = (await track?.computePacketStats()) ?? {}
  expect([await track?.getDisplayWidth(), await track?.getDisplayHeight(), packetCount]).toEqual([720, 1280, 30])
  expect([await input.getAudioTracks(), (await input.getMetadataTags()).comment]).toEqual([[], undefined])
  expect(Math.max(...percents)).toBeGreaterThan(80)
})

test('compressing returns nothing for an invalid video, or if it is cancelled', async () => {
  const stop = new AbortController()
  expect(await compressVideo(new File(['x'], 'x.mp4'), () => {}, stop.signal)).toBeUndefined()
  const work = compressVideo(await film(2), () => stop.abort(), stop.signal)
  expect(await work).toBeUndefined()
})
