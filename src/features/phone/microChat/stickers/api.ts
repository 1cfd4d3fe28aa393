/*
 * Sends the sticker requests and turns the answers into checked records, each call with its own
 * text for a failure. Deleting, marking and uploading return no sticker, so a caller has to fetch
 * the lists again to see the result.
 */
import { apiDelete, apiGet, apiPost, encodePathSegment, raisingCall } from '@/core/api'
import { uploadFile } from '@/core/media/upload'
import { findList } from '@/shared/microChat/records/findList'
import type { Sticker } from '@/shared/microChat/records/sticker'
import { readStickerHome, readStickers, type StickerHome } from './records'

const REFUSAL = '表情加载失败，请重试'
const stickerPath = (id: string) => `/deziv/sticker/${encodePathSegment(id)}`

export const fetchStickerHome = async (): Promise<StickerHome> =>
  readStickerHome(await raisingCall(REFUSAL, apiGet('/deziv/sticker/home')))

export const fetchStickerPack = async (packId: string): Promise<Sticker[]> => {
  const call = apiGet(`/deziv/sticker/pack/${encodePathSegment(packId)}`)
  // The keys are where the list may be found in the answer. readStickers drops entries without an
  // id or picture, so the result can be shorter than what was sent.
  return readStickers(findList(await raisingCall(REFUSAL, call), ['result', 'data', 'list']))
}

export const deleteSticker = async (id: string): Promise<void> => {
  await raisingCall('删除表情失败', apiDelete(stickerPath(id)))
}

export const markFavorite = async (id: string, isFavorite: boolean): Promise<void> => {
  // The caller passes the state it wants, and the same path is used with POST to set it or DELETE
  // to clear it. A repeated call therefore asks for the same result and doesn't flip it back.
  const path = `${stickerPath(id)}/favorite`
  await raisingCall('收藏失败，请重试', isFavorite ? apiPost(path) : apiDelete(path))
}

export interface StickerTexts {
  readonly name: string
  /** The meaning of the sticker, so that agents use it where it fits. */
  readonly description: string
  readonly tags: string
  /** Whether agents may send it, too. */
  readonly aiEnabled: boolean
}

export async function uploadSticker(file: File, { aiEnabled, ...texts }: StickerTexts): Promise<void> {
  // The form's fields are texts, so true is sent as "true".
  const fields = { ...texts, aiEnabled: String(aiEnabled) }
  await uploadFile('/deziv/sticker/custom', file, { fields, refusal: '添加表情失败，请稍后重试' })
}
