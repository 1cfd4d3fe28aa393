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
   * Asks for the permission if necessary, so call it after a tap. Resolves to false if it was stopped meanwhile.
   * Rejects with `MicrophoneMissing` on failure.
   */
  start(): Promise<boolean>
  /**
   * Releases the microphone, so that the browser no longer shows that it is in use. This also works if the user only
   * grants the permission afterwards.
   */
  stop(): void
}

/**
 * The user has refused the permission, there is no microphone, another app is using it, or the page isn't secure
 * (http).
 */
export class MicrophoneMissing extends Error {
  override name = 'MicrophoneMissing'
  constructor(cause: unknown) {
    super('请检查麦克风权限或录音设备', { cause })
  }
}

interface MicrophoneListener {
  onFrame(frame: MicrophoneFrame): void
  /** The microphone was unplugged, or the user has withdrawn the permission. It is off by then. */
  onLost(): void
}

const SETTINGS: MediaTrackConstraints = {
  channelCount: 1,
  // otherwise the agent would hear itself and stop speaking
  echoCancellation: true,
  noiseSuppression: true,
  // it would amplify the noise of a quiet room until it sounds like speech
  autoGainControl: false,
}

function endTracks(stream: MediaStream) {
  for (const track of stream.getTracks()) {
    track.stop()
    // Chromium keeps ended tracks in memory for a long time, and through this listener the whole call
    track.onended = null
  }
}

/** Checks that the microphone can be used, before a call is started that costs voice time. */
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

/** Shared by all calls, because Chromium never frees an audio context that had a worklet, not even a closed one. */
let cutter: Promise<Cutter> | undefined

async function openCutter(): Promise<Cutter> {
  const clock = openAudioClock({ sampleRate: 16_000 })
  const { context } = clock
  try {
    await context.audioWorklet.addModule(frameCutterUrl)
    const node = new AudioWorkletNode(context, 'frame-cutter')
    // it makes no sound, but some browsers only run nodes that are connected to the loudspeaker
    node.connect(context.destination)
    return { clock, node }
  } catch (error) {
    // the network may have failed, so the next call tries again
    cutter = undefined
    context.close().catch(console.debug)
    throw error
  }
}

/** The microphone of a page. It stays on while the page is covered, and is released when the page is closed. */
export function createMicrophone(page: Pick<Page, 'alive' | 'onClose'>, listener: MicrophoneListener): Microphone {
  let stream: MediaStream | undefined
  let disconnect = () => {}
  let starting: Promise<boolean> | undefined
  /** Increased by each stop, so that a permission that is granted later is ignored. */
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
      // the next call may already be using the port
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
    // browsers send this event when the track is lost, but not after `track.stop()`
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
