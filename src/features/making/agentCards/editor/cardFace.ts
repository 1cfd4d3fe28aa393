import { type JsonObject, readOptionalRawText, readRawText } from '@/core/json'
import type { FormPart } from '@/ui/form/FormSectionList'
import { countGraphemes } from '@/ui/text/graphemes'

/** What every card shows of itself in the square and on its page. */
export interface CardFace {
  readonly name: string
  /** A square picture. */
  readonly avatarUrl: string
  /** A tall one, or empty. */
  readonly backgroundUrl: string
  readonly introduction: string
  readonly motto: string
  readonly categoryId: string | undefined
  readonly isPublic: boolean
}

export const NEW_FACE: CardFace = {
  name: '',
  avatarUrl: '',
  backgroundUrl: '',
  introduction: '',
  motto: '',
  categoryId: undefined,
  isPublic: true,
}

export const readCardFace = (data: JsonObject): CardFace => ({
  name: readRawText(data.name),
  avatarUrl: readRawText(data.avatar_url),
  backgroundUrl: readRawText(data.background_url),
  introduction: readRawText(data.introduction),
  motto: readRawText(data.motto),
  categoryId: readOptionalRawText(data.first_type_id),
  isPublic: readRawText(data.status) === '1',
})

/** A new card sends no id, and one without a background no address for it. */
export const cardFaceToJson = (card: CardFace, agentId: string) => ({
  ...(agentId && { model_id: agentId }),
  name: card.name.trim(),
  avatar_url: card.avatarUrl,
  ...(card.backgroundUrl && { background_url: card.backgroundUrl }),
  introduction: card.introduction.trim(),
  motto: card.motto.trim(),
  first_type_id: card.categoryId ?? null,
  status: card.isPublic ? 1 : 0,
})

/** The part of an editor, by its tab, where something keeps the card from being saved, and what that is. */
export interface CardFault extends FormPart {
  readonly text: string
}

export const faultIn = (part: string, text: string): CardFault => ({ part, text })

/** What keeps the face from being saved; the words for its picture and its name differ. */
export function checkCardFace(
  { avatarUrl, name, introduction, categoryId }: CardFace,
  words: { noAvatar: string; noName: string },
): CardFault | undefined {
  if (!avatarUrl) return faultIn('名片', words.noAvatar)
  if (!name.trim()) return faultIn('名片', words.noName)
  if (countGraphemes(name.trim()) > 20) return faultIn('名片', '名字不能超过 20 字')
  if (!introduction.trim()) return faultIn('名片', '请填写对外简介')
  return categoryId ? undefined : faultIn('发布', '请选择分类')
}
