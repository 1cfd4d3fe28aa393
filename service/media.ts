import { drawPicture } from './world/pictures'
import type { World } from './world/world'

/**
 * The world names its own files as "/media/…"; the app, like any client, gets full addresses. The host is the one
 * that the app used, so that a phone in the same network sees pictures too.
 */
export async function addMediaOrigin(answer: Response, origin: string): Promise<Response> {
  if (!answer.headers.get('content-type')?.includes('json')) return answer
  const text = (await answer.text()).replaceAll('"/media/', `"${origin}/media/`)
  return new Response(text, { status: answer.status, headers: answer.headers })
}

/** Pictures are drawn when somebody asks; the small copies of a picture are the same drawing. */
export function mediaFile(path: string, _world: World, _range?: string): Response {
  const name = decodeURIComponent(path)
    .replace(/^\/media\//, '')
    .replace(/\.(thumb|medium)\.jpg$/, '')
  return new Response(drawPicture(name), {
    headers: { 'content-type': 'image/svg+xml', 'cache-control': 'public, max-age=86400' },
  })
}
