import { pickText, pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, parseJson, readObjectList } from '@/core/json'
import { resolveMediaUrl } from '@/core/media/addresses'
import { hasStickerImage, parseSticker, type Sticker } from '@/shared/microChat/records/sticker'

export interface StickerPack {
  readonly id: string
  readonly name: string
  readonly coverUrl: string | undefined
}

export interface StickerHome {
  readonly recent: readonly Sticker[]
  readonly favorites: readonly Sticker[]
  /** Stickers that the user has made. */
  readonly mine: readonly Sticker[]
  readonly packs: readonly StickerPack[]
}

/** Leaves out stickers without an id or picture. */
export const readStickers = (value: unknown): Sticker[] =>
  readObjectList(value, parseSticker).filter((sticker) => sticker.id !== '' && hasStickerImage(sticker))

function readPack(fields: JsonObject): StickerPack {
  const coverUrl = pickText(fields, ['coverUrl', 'cover_url'])
  return {
    id: pickTextOr(fields, ['id']),
    name: pickText(fields, ['name']) ?? '表情包',
    coverUrl: coverUrl && resolveMediaUrl(coverUrl),
  }
}

function decode(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return parseJson(value)
  } catch {
    return undefined
  }
}

/** The service wraps the record once or twice, or sends it as a JSON text. */
function unwrapHome(value: unknown): JsonObject {
  const outer = asJsonObject(decode(value)) ?? {}
  const inner = unwrapInner(outer.result ?? outer.data)
  return Object.keys(inner).length > 0 ? inner : outer
}
const unwrapInner = (value: unknown): JsonObject => (value === undefined || value === null ? {} : unwrapHome(value))

export function readStickerHome(answer: unknown): StickerHome {
  const fields = unwrapHome(answer)
  return {
    recent: readStickers(fields.recent),
    favorites: readStickers(fields.favorites),
    mine: readStickers(fields.myStickers ?? fields.my_stickers),
    packs: readObjectList(fields.packs, readPack).filter(({ id }) => id !== ''),
  }
}

/** Whether the user has made the sticker, and so can delete it. */
export const isOwnSticker = ({ sourceType }: Sticker): boolean => sourceType?.trim().toUpperCase() === 'USER'

const COVERS: Readonly<Record<string, string>> = {
  'system-cat-pack-v1': 'system-cat-happy-v1',
  'system-lantern-pack-v1': 'system-lantern-happy-v1',
  'system-mood-pack-v1': 'system-mood-happy-v1',
  'system-meme-hamster-pack-v1': 'system-meme-hamster-lie-down-v1',
  'system-meme-rabbit-pack-v1': 'system-meme-rabbit-hug-v1',
  'system-meme-otter-pack-v1': 'system-meme-otter-grab-v1',
}

/** The sticker that is the cover of a pack. Undefined if the pack doesn't ship with the app. */
export const coverStickerOf = (packId: string): string | undefined =>
  Object.hasOwn(COVERS, packId.trim()) ? COVERS[packId.trim()] : undefined
