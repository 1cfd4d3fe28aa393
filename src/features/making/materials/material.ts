import { apiErrorTextOr, failureKindOf } from '@/core/api'
import { pickMessageTextOr } from '@/core/fields'
import { asJsonObject, isAbsent, type JsonObject, parseJson, readOptionalInt, readTime } from '@/core/json'
import { formatDate } from '@/ui/text/times'

export type MaterialKind = 'image' | 'video'

/** A picture or video that the user has made. */
export interface Material {
  readonly id: string
  readonly name: string
  readonly time: string
  /** The picture, or the cover of the video. */
  readonly imageUrl: string
  readonly videoUrl: string
  readonly kind: MaterialKind
}

/** What the library returns to a page that has opened it to choose a material. */
export interface PickedMaterial {
  readonly type: 0 | 1
  readonly url: string
  readonly avatar_url: string
}

const readMaterial = (value: unknown, place: number): Material => {
  const item = asJsonObject(value) ?? {}
  return {
    id: pickMessageTextOr(item, ['id', 'materialId', 'material_id'], `material_${place}`),
    name: pickMessageTextOr(item, ['name', 'title', 'materialName', 'material_name'], '未命名素材'),
    time: pickMessageTextOr(item, ['time', 'createdAt', 'createTime'], ''),
    imageUrl: pickMessageTextOr(item, ['avatar_url', 'avatarUrl', 'imageUrl', 'image_url', 'url'], ''),
    videoUrl: pickMessageTextOr(item, ['video_url', 'videoUrl', 'video', 'url'], ''),
    kind: readOptionalInt(item.type) === 1 ? 'video' : 'image',
  }
}

const LIST_KEYS = ['data', 'list', 'records', 'rows', 'result']

const unwrap = (value: unknown): unknown => {
  const data = typeof value === 'string' ? parseJson(value) : value
  const object: JsonObject | undefined = asJsonObject(data)
  return object ? LIST_KEYS.map((key) => object[key]).find((inner) => !isAbsent(inner)) : data
}

/** The service may wrap the list in one or two objects. Returns undefined if there is no list. */
export function readMaterialList(data: unknown): Material[] | undefined {
  const once = unwrap(data)
  const list = Array.isArray(once) ? once : unwrap(once)
  return Array.isArray(list) ? list.map(readMaterial) : undefined
}

/** Returns the URL of the video or picture. Empty if the service sent none. */
export const materialAddress = ({ kind, videoUrl, imageUrl }: Material): string =>
  (kind === 'video' && videoUrl.trim()) || imageUrl.trim()

export const toPicked = (material: Material): PickedMaterial => ({
  type: material.kind === 'video' ? 1 : 0,
  url: materialAddress(material),
  avatar_url: material.imageUrl,
})

/** "动态 · 2026-03-07" */
export function describeMaterial({ kind, time }: Material): string {
  const date = readTime(time)
  return `${kind === 'video' ? '动态' : '静态'}${date ? ` · ${formatDate(date)}` : ''}`
}

export function materialErrorText(error: unknown): string {
  const kind = failureKindOf(error)
  if (kind === 'connection') return '网络连接失败，请检查网络后重试'
  return kind === 'timeout' ? '请求超时，请稍后重试' : apiErrorTextOr(error, '加载失败，请稍后重试')
}
