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

/** The progress from 0 to 100, and finally the copy, or null if the browser can't compress this video. */
export type CompressorNews = { readonly percent: number } | { readonly copy: ArrayBuffer | null }

/** 720p, also for upright videos. Smaller videos aren't enlarged. */
const SHORT_SIDE = 720
const FRAME_RATE = 30
/** Good enough for a background. Half a minute stays well below the usual size limit. */
const quality = new Quality({ bitrate: 2_000_000 })

const makeOutput = () => new Output({ format: new Mp4OutputFormat(), target: new BufferTarget() })
const tellShare = (share: number) => tell({ percent: share * 100 })

function shrink(width: number, height: number) {
  const scale = Math.min(1, SHORT_SIDE / Math.min(width, height))
  // encoders need even numbers
  const even = (side: number) => 2 * Math.round((side * scale) / 2)
  return { width: even(width), height: even(height) }
}

/**
 * Lets the encoder scale the frames: every encoder does that if it is set to another size. Without a graphics chip,
 * scaling them with a canvas takes three times as long and half a gigabyte of memory.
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
  // scenes that were cut off in the phone's album are still in the file, with negative timestamps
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
    // releases the encoder, because a phone may only have one
    await output.cancel()
    throw error
  }
}

/** For frames that no encoder accepts directly, such as those of HDR videos. */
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
    // removes the tags, in which phones store where the video was filmed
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
