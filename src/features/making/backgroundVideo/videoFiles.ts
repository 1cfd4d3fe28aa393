import { compressVideo } from './compressVideo'

/** Returns a compressed copy, or the video itself if there is no smaller copy. Never throws. */
export async function compressForBackground(
  video: File,
  onProgress: (percent: number) => void,
  signal: AbortSignal,
  compress = compressVideo,
): Promise<File> {
  const smaller = await compress(video, onProgress, signal).catch(() => undefined)
  return smaller && smaller.size > 0 && smaller.size < video.size ? smaller : video
}

export interface VideoPreview {
  readonly address: string
  readonly seconds: number
  /** Width divided by height. */
  readonly ratio: number
}

/** Throws if the browser can't play the file. The caller has to revoke the address of the preview. */
export async function openVideoPreview(video: File): Promise<VideoPreview> {
  const address = URL.createObjectURL(video)
  const player = document.createElement('video')
  try {
    await new Promise((resolve, reject) => {
      player.onloadedmetadata = resolve
      player.onerror = reject
      Object.assign(player, { muted: true, preload: 'auto', src: address })
    })
    const { duration, videoWidth, videoHeight } = player
    // files that only contain sound are loaded as well
    if (!videoWidth || !videoHeight) throw new Error('no picture')
    return { address, seconds: Number.isFinite(duration) ? duration : 0, ratio: videoWidth / videoHeight }
  } catch (error) {
    URL.revokeObjectURL(address)
    throw error
  } finally {
    player.removeAttribute('src')
  }
}

/** "12.0" */
export const inMegabytes = (bytes: number): string => (bytes / 1024 / 1024).toFixed(1)

/** "8 秒", "1 分 35 秒" */
export function formatLength(seconds: number): string {
  const whole = Math.trunc(seconds)
  return whole < 60 ? `${whole} 秒` : `${Math.trunc(whole / 60)} 分 ${whole % 60} 秒`
}
