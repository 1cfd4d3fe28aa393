import { writeFestivalPage } from './festivals'
import type { World } from './makeWorld'
import { drawPicture } from './pictures'
import { makeChime } from './sampleMedia/chime'
import sampleVideo from './sampleMedia/lights.webm?inline'

/**
 * In the stand-in's records, files have addresses like "/media/…". This adds the host under which the app was reached,
 * so that phones in the same network see pictures, too.
 */
export async function addMediaOrigin(answer: Response, origin: string): Promise<Response> {
  if (!answer.headers.get('content-type')?.includes('json')) return answer
  const text = (await answer.text()).replaceAll('"/media/', `"${origin}/media/`)
  return new Response(text, { status: answer.status, headers: answer.headers })
}

/** There are no smaller copies of pictures: their addresses give the picture itself. */
const withoutVariant = (path: string) => path.replace(/\.(thumb|medium)\.jpg$/, '')

/** An uploaded file that is opened as a page must not run as a part of the app. */
const AS_STRANGER = { 'content-security-policy': 'sandbox' }

/** Serves a file: an upload, the sample for all videos or voices, or a picture, which is drawn now. */
export async function mediaFile(path: string, world: World, range?: string): Promise<Response> {
  const name = withoutVariant(decodeURIComponent(path))
  const file = world.uploads.get(name) ?? (await readSample(name))
  if (file) return answerRange(file, range)
  return new Response(drawPicture(name.replace(/^\/media\//, ''), world), {
    headers: { ...AS_STRANGER, 'content-type': 'image/svg+xml', 'cache-control': 'public, max-age=86400' },
  })
}

async function readSample(name: string): Promise<Blob | undefined> {
  const festival = /^\/media\/festivals\/([\w-]+)\.html$/.exec(name)?.[1]
  const page = festival && writeFestivalPage(festival)
  if (page) return new Blob([page], { type: 'text/html; charset=utf-8' })
  if (/\.(mp4|webm)$/.test(name)) return (await fetch(sampleVideo)).blob()
  return /\.(mp3|m4a|wav|aac|ogg)$/.test(name) ? makeChime() : undefined
}

/** Answers a request for a part of a file. Without that, players can't go back to the start of a video. */
function answerRange(file: Blob, range: string | undefined): Response {
  const headers = {
    ...AS_STRANGER,
    'content-type': file.type,
    'cache-control': 'public, max-age=86400',
    'accept-ranges': 'bytes',
  }
  const [, first, last] = /^bytes=(\d+)-(\d*)$/.exec(range ?? '') ?? []
  if (first === undefined || Number(first) >= file.size) return new Response(file, { headers })
  const end = last ? Math.min(Number(last) + 1, file.size) : file.size
  const place = { 'content-range': `bytes ${first}-${end - 1}/${file.size}` }
  return new Response(file.slice(Number(first), end, file.type), { status: 206, headers: { ...headers, ...place } })
}
