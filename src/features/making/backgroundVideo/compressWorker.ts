import {
  BlobSource,
  BufferTarget,
  Conversion,
  Input,
  type InputVideoTrack,
  MP4,
  Mp4OutputFormat,
  Output,
  QTFF,
  Quality,
  VideoSampleSink,
  VideoSampleSource,
  WEBM,
} from 'mediabunny'

/** From 0 to 100, then the copy; none when this browser can't make one of that video. */
export type CompressorNews = { readonly percent: number } | { readonly copy: ArrayBuffer | null }

/** 720p, also of a video that stands upright. A smaller one isn't enlarged. */
const SHORT_SIDE = 720
const FRAME_RATE = 30
/** Enough behind a page. Half a minute of it stays well below the usual limit. */
const quality = new Quality({ bitrate: 2_000_000 })

const makeOutput = () => new Output({ format: new Mp4OutputFormat(), target: new BufferTarget() })
const tellShare = (share: number) => tell({ percent: share * 100 })

function shrink(width: number, height: number) {
  const scale = Math.min(1, SHORT_SIDE / Math.min(width, height))
  // as encoders want it
  const even = (side: number) => 2 * Math.round((side * scale) / 2)
  return { width: even(width), height: even(height) }
}

/**
 * The encoder makes the pictures smaller, as every encoder must that is set to another size than theirs. Where no graphics
 * chip helps, a canvas takes three times as long, and half a gigabyte.
 */
async function copyThroughEncoder(track: InputVideoTrack): Promise<ArrayBuffer | null> {
  const size = shrink(await track.getSquarePixelWidth(), await track.getSquarePixelHeight())
  const output = makeOutput()
  const pictures = new VideoSampleSource({
    codec: 'avc',
    quality,
    transform: { frameRate: FRAME_RATE },
    onEncoderConfig: (config) => Object.assign(config, size, { displayWidth: undefined, displayHeight: undefined }),
  })
  const [rotation, flip] = [await track.getRotation(), await track.getFlip()]
  output.addVideoTrack(pictures, { frameRate: FRAME_RATE, rotation, flip })
  // what was cut off in the phone's album still lies in the file, before zero
  const start = Math.max(0, await track.getFirstTimestamp())
  const seconds = (await track.computeDuration()) - start
  try {
    await output.start()
    for await (const picture of new VideoSampleSink(track).samples(start)) {
      picture.setTimestamp(Math.max(0, picture.timestamp - start))
      await pictures.add(picture)
      tellShare(picture.timestamp / seconds)
      picture.close()
    }
    await output.finalize()
    return output.target.buffer
  } catch (error) {
    // a phone may have one encoder only
    await output.cancel()
    throw error
  }
}

/** For pictures that no encoder takes as they are, such as those of an HDR video. */
async function copyThroughCanvas(input: Input): Promise<ArrayBuffer | null> {
  const output = makeOutput()
  const conversion = await Conversion.init({
    input,
    output,
    tracks: 'primary',
    async video(track) {
      const size = shrink(await track.getDisplayWidth(), await track.getDisplayHeight())
      return { ...size, fit: 'fill', frameRate: FRAME_RATE, codec: 'avc', quality }
    },
    audio: { discard: true },
    // a phone writes there where it was filmed
    tags: {},
    showWarnings: false,
  })
  if (!conversion.isValid) return null
  conversion.onProgress = tellShare
  await conversion.execute()
  return output.target.buffer
}

async function compress(video: File): Promise<ArrayBuffer | null> {
  const input = new Input({ source: new BlobSource(video), formats: [MP4, QTFF, WEBM] })
  const track = await input.getPrimaryVideoTrack()
  if (!track || !(await track.canDecode())) return null
  try {
    return await copyThroughEncoder(track)
  } catch (error) {
    console.debug('直接压缩失败，改用画布：', error)
    return copyThroughCanvas(input)
  }
}

const tell = (news: CompressorNews, hand: Transferable[] = []) => self.postMessage(news, { transfer: hand })

self.onmessage = async ({ data: video }: MessageEvent<File>) => {
  const copy = await compress(video).catch((error) => {
    console.debug('视频压缩失败：', error)
    return null
  })
  tell({ copy }, copy ? [copy] : [])
}
