import type { Page } from '@/core/router'
import { type AudioClock, openAudioClock } from './audioClock'
import frameCutterUrl from './frameCutter.ts?worker&url'
import { createSoundLog } from './soundLog'

export interface MicrophoneFrame {
  /** 3,200 bytes: a tenth of a second at 16,000 Hz, 16 bit, mono. */
  readonly frame: ArrayBuffer
  /** From 0 to 1. */
  readonly level: number
}

export interface Microphone {
  readonly isOn: boolean
  /**
   * Asks for the permission where that is needed, so call it after a tap. Answers false when it was stopped meanwhile,
   * and fails with `MicrophoneMissing`.
   */
  start(): Promise<boolean>
  /** The browser's mark goes out, also when the permission is given only after this. */
  stop(): void
}

/** Refused, not there, held by another app, or the page isn't safe (http). */
export class MicrophoneMissing extends Error {
  override name = 'MicrophoneMissing'
  constructor(cause: unknown) {
    super('请检查麦克风权限或录音设备', { cause })
  }
}

interface MicrophoneListener {
  onFrame(frame: MicrophoneFrame): void
  /** It was taken away: unplugged, or the permission withdrawn. It is off then. */
  onLost(): void
}

const SETTINGS: MediaTrackConstraints = {
  channelCount: 1,
  // without this the agent hears itself and falls silent
  echoCancellation: true,
  noiseSuppression: true,
  // it would lift a quiet room until it sounds like speech
  autoGainControl: false,
}

function endTracks(stream: MediaStream) {
  for (const track of stream.getTracks()) {
    track.stop()
    // Chromium keeps ended tracks for a long time, and with them whatever their listener knows: the whole call
    track.onended = null
  }
}

/** Asks for the permission and lets go of it again, so that nothing is paid for that nobody could use. */
export async function tryMicrophone(): Promise<void> {
  try {
    endTracks(await navigator.mediaDevices.getUserMedia({ audio: SETTINGS }))
  } catch (error) {
    throw new MicrophoneMissing(error)
  }
}

interface Cutter {
  readonly clock: AudioClock
  readonly node: AudioWorkletNode
}

/** Chromium doesn't let go of a context that had a worklet, not even when it is closed: one serves all calls. */
let cutter: Promise<Cutter> | undefined

async function openCutter(): Promise<Cutter> {
  const clock = openAudioClock({ sampleRate: 16_000 })
  const { context } = clock
  try {
    await context.audioWorklet.addModule(frameCutterUrl)
    const node = new AudioWorkletNode(context, 'frame-cutter')
    // it gives no sound, but only what leads to the loudspeaker is worked on everywhere
    node.connect(context.destination)
    return { clock, node }
  } catch (error) {
    // a lost network, perhaps; the next call tries again
    cutter = undefined
    context.close().catch(console.debug)
    throw error
  }
}

/** The microphone of one page: it goes on while the page is covered, and ends with it. */
export function createMicrophone(page: Pick<Page, 'alive' | 'onClose'>, listener: MicrophoneListener): Microphone {
  let stream: MediaStream | undefined
  let disconnect = () => {}
  let starting: Promise<boolean> | undefined
  /** Rises with each stop, so that a permission that comes late finds nobody. */
  let turn = 0

  function stop() {
    turn++
    starting = undefined
    if (stream) endTracks(stream)
    stream = undefined
    disconnect()
    disconnect = () => {}
  }

  function connect({ clock, node }: Cutter, given: MediaStream) {
    const { port } = node
    const source = new MediaStreamAudioSourceNode(clock.context, { mediaStream: given })
    const log = createSoundLog()
    const hear = ({ data }: MessageEvent<MicrophoneFrame>) => {
      log(data.frame)
      listener.onFrame(data)
    }
    port.postMessage('begin')
    port.onmessage = hear
    source.connect(node)
    clock.run()
    disconnect = () => {
      source.disconnect()
      // the next call may have begun already
      if (port.onmessage !== hear) return
      port.onmessage = null
      clock.rest()
    }
  }

  async function open(mine: number): Promise<boolean> {
    const given = await navigator.mediaDevices.getUserMedia({ audio: SETTINGS })
    if (mine !== turn) {
      endTracks(given)
      return false
    }
    stream = given
    // tells of a loss, but not of a stop of our own
    for (const track of given.getTracks())
      track.onended = () => {
        stop()
        listener.onLost()
      }
    cutter ??= openCutter()
    const opened = await cutter
    if (mine !== turn) return false
    connect(opened, given)
    return true
  }

  page.onClose(stop)
  return {
    get isOn() {
      return stream !== undefined
    },
    stop,
    start() {
      if (!page.alive) return Promise.resolve(false)
      const mine = turn
      starting ??= open(mine).catch((error: unknown) => {
        if (mine !== turn) return false
        stop()
        throw new MicrophoneMissing(error)
      })
      return starting
    },
  }
}
