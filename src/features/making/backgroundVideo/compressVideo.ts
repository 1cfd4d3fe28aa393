import type { CompressorNews } from './compressWorker'

let isAtWork = false

/**
 * Makes a copy in 720p without sound. A worker does this, so that the page stays usable. Returns undefined if the
 * browser can't compress the video, or if `signal` stops it. Throws while another video is being compressed.
 */
export async function compressVideo(
  video: File,
  onProgress: (percent: number) => void,
  signal: AbortSignal,
): Promise<File | undefined> {
  if (isAtWork) throw new Error('another video is being compressed')
  isAtWork = true
  const worker = new Worker(new URL('./compressWorker.ts', import.meta.url), { type: 'module' })
  try {
    const copy = await new Promise<ArrayBuffer | null>((resolve, reject) => {
      signal.addEventListener('abort', () => resolve(null), { once: true })
      worker.onerror = () => reject(new Error('the worker did not load'))
      worker.onmessage = ({ data }: MessageEvent<CompressorNews>) =>
        'copy' in data ? resolve(data.copy) : onProgress(data.percent)
      worker.postMessage(video)
    })
    return copy ? new File([copy], video.name.replace(/(\.\w+)?$/, '.mp4'), { type: 'video/mp4' }) : undefined
  } finally {
    worker.terminate()
    isAtWork = false
  }
}
