import { resolveMediaUrl } from '@/core/media/addresses'
import type { AgentCard } from '@/shared/agents'
import { POSTER, paintAgentPoster } from './paintAgentPoster'

/** Nothing when the browser can't load it or may not read it. */
export async function loadPicture(address = ''): Promise<HTMLImageElement | undefined> {
  if (!address.trim()) return undefined
  const picture = new Image()
  picture.crossOrigin = 'anonymous'
  picture.src = resolveMediaUrl(address)
  try {
    await picture.decode()
    return picture
  } catch {
    return undefined
  }
}

const SCALE = 3

/** The poster as a PNG. */
export async function makePosterFile(
  card: AgentCard,
  picture: HTMLImageElement | undefined,
  now = Date.now(),
): Promise<File> {
  const canvas = document.createElement('canvas')
  canvas.width = POSTER.width * SCALE
  canvas.height = POSTER.height * SCALE
  const context = canvas.getContext('2d')
  if (!context) throw new Error('海报生成失败')
  paintAgentPoster(context, canvas, { card, picture })
  const image = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'))
  if (!image) throw new Error('海报生成失败')
  return new File([image], posterFileName(card.modelId, now), { type: 'image/png' })
}

/** The id comes from outside and must not reach into other folders. */
export const posterFileName = (modelId: string, now: number) => `share_${modelId.replace(/[^\w-]/g, '')}_${now}.png`
