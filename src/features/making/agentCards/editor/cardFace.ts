import { type JsonObject, readOptionalRawText, readRawText } from '@/core/json'
import type { FormPart } from '@/ui/form/FormSectionList'
import { countGraphemes } from '@/ui/text/graphemes'

/** The fields that all cards have. Others see them in the square and on the card's page. */
export interface CardFace {
  readonly name: string
  /** A square picture. */
  readonly avatarUrl: string
  /** A tall picture, or empty. */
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

/** Why a card can't be saved, with the tab of the editor that has to be corrected. */
export interface CardFault extends FormPart {
  readonly text: string
}

export const faultIn = (part: string, text: string): CardFault => ({ part, text })

/** Checks the fields that all cards have. Some messages depend on the kind of card. */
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
