/*
 * Reads stickers and knows the built-in ones, which have an id and a label here but need no
 * address of a picture. parseSticker fills a missing name from the table of built-in labels, and
 * hasStickerImage accepts an id from that table in place of an address. The order of the table
 * matters as well, since builtInStickerPlace returns a position in it. Lookups trim the id but are
 * otherwise exact.
 */
import { pickBool, pickText, pickTextOr } from '@/core/fields'
import type { JsonObject } from '@/core/json'
import { resolveMediaUrl } from '@/core/media/addresses'

export interface Sticker {
  readonly id: string
  readonly packId: string | undefined
  readonly name: string
  /** Empty for built-in stickers. */
  readonly imageUrl: string
  readonly thumbnailUrl: string | undefined
  readonly mediaType: string | undefined
  readonly description: string | undefined
  readonly tags: string | undefined
  readonly sourceType: string | undefined
  /** Whether agents can send it, too. */
  readonly aiEnabled: boolean
  readonly favorite: boolean
}

/**
 * The order is part of the data: labels are matched to moods by index, and the places of the
 * built-in stickers follow from it. Moving a mood would shift both.
 */
const MOODS = ['happy', 'love', 'sad', 'angry', 'shocked', 'speechless', 'sleepy', 'cheer']

/**
 * Builds one entry for each mood. The kind cat with its first label gives system-cat-happy-v1 and
 * 开心. A list of labels that is too short would leave empty names, not fail.
 */
const withMoods = (kind: string, labels: string[]) =>
  MOODS.map((mood, index): [id: string, label: string] => [`system-${kind}-${mood}-v1`, labels[index] ?? ''])

/** The labels of the built-in stickers by id, in the order of their drawings. */
const BUILT_IN_STICKERS: ReadonlyMap<string, string> = new Map([
  ...withMoods('cat', ['开心', '喜欢', '委屈', '生气', '震惊', '无语', '困困', '加油']),
  ...withMoods('lantern', ['好耶', '心动', '哭哭', '气鼓鼓', '惊呆', '沉默', '晚安', '冲呀']),
  ...withMoods('mood', ['开心烟花', '喜欢你', '小难过', '不开心', '什么', '无语住了', '睡啦', '为你加油']),
  ['system-meme-hamster-lie-down-v1', '我先躺会'],
  ['system-meme-hamster-peek-v1', '让我看看'],
  ['system-meme-hamster-bite-v1', '给我一口'],
  ['system-meme-hamster-dont-scold-v1', '不许凶我'],
  ['system-meme-hamster-cant-hear-v1', '我没听见'],
  ['system-meme-hamster-coming-v1', '马上就来'],
  ['system-meme-rabbit-hug-v1', '抱抱我嘛'],
  ['system-meme-rabbit-really-v1', '真的假的'],
  ['system-meme-rabbit-disagree-v1', '我不同意'],
  ['system-meme-rabbit-polite-v1', '你礼貌吗'],
  ['system-meme-rabbit-run-v1', '溜了溜了'],
  ['system-meme-rabbit-praise-v1', '夸我快点'],
  ['system-meme-otter-grab-v1', '拿来吧你'],
  ['system-meme-otter-fine-v1', '问题不大'],
  ['system-meme-otter-cracked-v1', '我裂开了'],
  ['system-meme-otter-impressive-v1', '有点东西'],
  ['system-meme-otter-lazy-v1', '今天摆烂'],
  ['system-meme-otter-help-v1', '救救孩子'],
])

/**
 * Returns undefined for ids outside the table, which is how other code here tells built-in
 * stickers from the rest.
 */
export const builtInStickerLabel = (id: string): string | undefined => BUILT_IN_STICKERS.get(id.trim())

/** The index of a built-in sticker, or -1 for all others. */
export const builtInStickerPlace = (id: string): number => [...BUILT_IN_STICKERS.keys()].indexOf(id.trim())

/**
 * An address of only spaces counts as none, so such a sticker needs a built-in id.
 */
export const hasStickerImage = ({ id, imageUrl }: Pick<Sticker, 'id' | 'imageUrl'>): boolean =>
  builtInStickerLabel(id) !== undefined || imageUrl.trim() !== ''

/**
 * The name comes from the record, then from the built-in label, then from the general word 表情, so
 * it is filled even for unknown ids. Without a flag in the record, a sticker is open to agents and
 * isn't a favorite.
 */
export function parseSticker(object: JsonObject): Sticker {
  const id = pickTextOr(object, ['id', 'stickerId', 'sticker_id'])
  // Kept apart so that a missing thumbnail stays undefined and only a text that is present gets
  // resolved.
  const thumbnail = pickText(object, ['thumbnailUrl', 'thumbnail_url'])
  return {
    id,
    packId: pickText(object, ['packId', 'pack_id']),
    name: pickText(object, ['name']) ?? builtInStickerLabel(id) ?? '表情',
    imageUrl: resolveMediaUrl(pickTextOr(object, ['imageUrl', 'image_url'])),
    thumbnailUrl: thumbnail && resolveMediaUrl(thumbnail),
    mediaType: pickText(object, ['mediaType', 'media_type']),
    description: pickText(object, ['description']),
    tags: pickText(object, ['tags']),
    sourceType: pickText(object, ['sourceType', 'source_type']),
    aiEnabled: pickBool(object, ['aiEnabled', 'ai_enabled'], true),
    favorite: pickBool(object, ['favorite', 'isFavorite'], false),
  }
}
