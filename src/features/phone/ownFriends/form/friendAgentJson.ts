/*
 * Translates an agent between the form's draft and two JSON shapes: the record of the service and
 * the draft stored for the account. An answer of the service goes through `unwrapAgentRecord`
 * first, and the record then gives the id and the draft; `friendAgentToJson` builds the body for
 * the way back. The stored draft has its own keys and its own reader, but shares the helpers for
 * voices and dialogue examples. Missing fields become defaults, while an answer without a record
 * throws an `ApiException`.
 */
import { ApiException } from '@/core/api'
import { pickMessageText, pickMessageTextOr } from '@/core/fields'
import {
  asJsonObject,
  isAbsent,
  type JsonObject,
  parseJson,
  readInt,
  readObjectList,
  readRawText,
  readText,
  readTextList,
} from '@/core/json'
import { dialogueExampleToJson, readDialogueExamples } from '@/features/making/agentForms'
import { readAgentTags } from '@/shared/microChat/records/tags'
import { NO_VOICE, type VoiceMixSettings, voiceWeightToJson } from '@/shared/records/voiceMix'
import { readPublicFlag } from '../publicFlag'
import { EMPTY_DRAFT, type FriendAgentDraft, LIMITS, type StoredPicture } from './friendAgentDraft'

/**
 * Limits voices only on reading: of six usable ones, the first four stay. `friendAgentToJson`
 * sends as many as the draft has.
 */
const MOST_VOICES = 4

/** The body of the request for a new agent or, with an id, for an existing one. */
export const friendAgentToJson = (draft: FriendAgentDraft, agentId = '') => ({
  model_name: draft.name.trim(),
  model_prompt: draft.setting.trim(),
  dialogue_examples: draft.dialogueExamples.map(dialogueExampleToJson),
  model_introduce: draft.introduction.trim(),
  model_sign: draft.signature.trim(),
  phone_number: draft.phoneNumber.trim(),
  poke_text: draft.pokeText.trim(),
  voice_id: draft.voice.weights[0]?.voiceId ?? '',
  voice_speed: draft.voice.speed,
  voice_pitch: draft.voice.pitch,
  voiceWeightList: draft.voice.weights.map(voiceWeightToJson),
  model_tag: draft.tags.map((name) => ({ id: '', name })),
  avatar_url: draft.avatarUrl || null,
  bg_url: draft.backgroundUrl || null,
  dezIVImages: draft.featured.map(({ id, url }, place) => ({
    id,
    phone_id: agentId,
    user_id: '',
    image_url: url,
    order: place + 1,
  })),
  status: draft.isPublic,
  screenshot_protected: draft.screenshotProtected,
})

/**
 * One of these keys is enough to recognise a record, even if its value is null. A plain `id` or
 * `name` doesn't count, so an object with only those is searched for an inner record.
 */
const RECORD_SIGNS = [
  'model_id',
  'modelId',
  'phone_id',
  'phoneId',
  'model_name',
  'modelName',
  'avatar_url',
  'avatarUrl',
]

/**
 * The record can be nested in `result` or `data`. It is returned unchanged, because saving sends its unknown fields
 * back.
 */
export function unwrapAgentRecord(answer: unknown): JsonObject {
  if (isAbsent(answer)) throw new ApiException('接口返回为空')
  const fields = asJsonObject(answer)
  if (!fields) throw new ApiException('接口返回类型不正确')
  // This comes before the search in `result` and `data`, so a record that has a `data` field of
  // its own isn't mistaken for a wrapper.
  if (RECORD_SIGNS.some((key) => key in fields)) return fields
  const inner = asJsonObject(fields.result) ?? asJsonObject(fields.data)
  if (!inner) throw new ApiException('接口返回结构不正确')
  // Wrappers can contain wrappers: `{ data: { result: { model_id: 7 } } }` takes two more rounds,
  // and the innermost object is returned.
  return unwrapAgentRecord(inner)
}

/**
 * NaN passes through, so callers have to replace it first.
 */
const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))

/**
 * `single` is the record's only voice id, used when the list gives no usable voice. Stored drafts
 * don't pass it.
 */
function readVoice(list: unknown, speed: unknown, pitch: unknown, single = ''): VoiceMixSettings {
  // A voice with an empty id or a weight outside 1 to 100 is dropped, not clamped. The order of
  // the others matters, because `friendAgentToJson` also sends the first as `voice_id`.
  const weights = readObjectList(list, (item) => ({
    voiceId: readText(item.voice_id ?? item.voiceId),
    weight: readInt(item.weight, 100),
  })).filter(({ voiceId, weight }) => voiceId !== '' && weight >= 1 && weight <= 100)
  if (weights.length === 0 && single) weights.push({ voiceId: single, weight: 100 })
  // Speed and pitch are ignored if there is no voice.
  if (weights.length === 0) return NO_VOICE
  // A speed that isn't a number, and also 0, becomes 1 before clamping. A speed of 3 becomes 2,
  // and a pitch of -20 becomes -12.
  return {
    weights: weights.slice(0, MOST_VOICES),
    speed: clamp(Number(readText(speed, '1')) || 1, 0.5, 2),
    pitch: clamp(readInt(pitch), -12, 12),
  }
}

function readPictures(fields: JsonObject): StoredPicture[] {
  const { dezIVImages, sim_qq_images, featuredImages, featured_image_urls, featuredImageUrls } = fields
  // The first key that is neither null nor undefined wins, even with an empty array: `dezIVImages:
  // []` hides a filled `featuredImages`.
  const list = dezIVImages ?? sim_qq_images ?? featuredImages ?? featured_image_urls ?? featuredImageUrls
  if (!Array.isArray(list)) return []
  const pictures = list.map((item) => {
    const picture = asJsonObject(item)
    // An item can be a bare URL instead of an object. It has no id, so it counts as a new picture.
    if (!picture) return { id: '', url: readText(item) }
    return { id: readText(picture.id), url: pickMessageTextOr(picture, ['image_url', 'imageUrl', 'url', 'path'], '') }
  })
  return pictures.filter(({ url }) => url !== '')
}

export const readAgentId = (fields: JsonObject): string | undefined =>
  pickMessageText(fields, ['model_id', 'modelId', 'phone_id', 'phoneId', 'id'])

/**
 * Featured pictures aren't cut to `LIMITS.pictures`, unlike in `readStoredDraft`, so saving an
 * existing agent with more of them doesn't lose any here.
 */
export function readFriendAgent(fields: JsonObject): FriendAgentDraft {
  const pick = (...keys: string[]) => pickMessageTextOr(fields, keys, '')
  return {
    name: pick('model_name', 'modelName', 'name'),
    setting: pick('model_prompt', 'modelPrompt', 'prompt', 'setting'),
    introduction: pick('model_introduce', 'modelIntroduce', 'intro', 'introduce', 'description'),
    signature: pick('model_sign', 'modelSign', 'signature', 'sign'),
    phoneNumber: pick('phone_number', 'phoneNumber'),
    pokeText: pick('poke_text', 'pokeText'),
    tags: readAgentTags(fields),
    dialogueExamples: readDialogueExamples(fields.dialogue_examples ?? fields.dialogueExamples),
    voice: readVoice(
      fields.voiceWeightList ?? fields.voice_weight_list ?? fields.voiceWeights,
      fields.voice_speed ?? fields.voiceSpeed,
      fields.voice_pitch ?? fields.voicePitch,
      pick('voice_id', 'voiceId'),
    ),
    isPublic: readPublicFlag(fields),
    screenshotProtected: fields.screenshot_protected === true || readText(fields.screenshot_protected) === '1',
    avatarUrl: pick('avatar_url', 'avatarUrl', 'avatar', 'head_url', 'headUrl'),
    backgroundUrl: pick('bg_url', 'bgUrl', 'background_url', 'backgroundUrl', 'cover_url', 'coverUrl'),
    featured: readPictures(fields),
  }
}

/** The draft of a new agent for the account. The texts are stored as they were typed. */
export function writeStoredDraft({ isPublic, featured, avatarUrl, backgroundUrl, ...draft }: FriendAgentDraft): string {
  const { weights, speed, pitch } = draft.voice
  // `readStoredDraft` reads these keys, so a renamed field has to change in both.
  // `dialogueExamples` and `voice` must stay behind the spread, because they replace the draft's
  // own values. Ids of featured pictures aren't stored and come back empty.
  return JSON.stringify({
    version: 1,
    ...draft,
    dialogueExamples: draft.dialogueExamples.map(dialogueExampleToJson),
    voice: weights.length > 0 ? { voice_weight_list: weights.map(voiceWeightToJson), speed, pitch } : null,
    publicVisible: isPublic,
    avatarUrl: avatarUrl || null,
    backgroundUrl: backgroundUrl || null,
    featuredImageUrls: featured.map(({ url }) => url),
  })
}

/**
 * Broken JSON and JSON that isn't an object both give undefined, so the caller has one case to
 * handle and needs no `try`.
 */
function parseObject(text: string): JsonObject | undefined {
  try {
    return asJsonObject(parseJson(text))
  } catch {
    return undefined
  }
}

/** Returns undefined if there is no draft, or if it can't be read. */
export function readStoredDraft(content: string): FriendAgentDraft | undefined {
  const fields = parseObject(content)
  if (!fields) return undefined
  // Raw text, because the user goes on writing in it; `friendAgentToJson` does the trimming when
  // the agent is sent.
  const write = (key: string) => readRawText(fields[key])
  const voice = asJsonObject(fields.voice)
  // The two flags have opposite defaults: without `publicVisible` the agent is public, and without
  // `screenshotProtected` it isn't protected.
  return {
    ...EMPTY_DRAFT,
    name: write('name'),
    setting: write('setting'),
    introduction: write('introduction'),
    signature: write('signature'),
    phoneNumber: write('phoneNumber'),
    pokeText: write('pokeText'),
    tags: readTextList(fields.tags).slice(0, LIMITS.tags),
    dialogueExamples: readDialogueExamples(fields.dialogueExamples),
    voice: voice ? readVoice(voice.voice_weight_list, voice.speed, voice.pitch) : NO_VOICE,
    isPublic: fields.publicVisible !== false,
    screenshotProtected: fields.screenshotProtected === true,
    avatarUrl: readText(fields.avatarUrl),
    backgroundUrl: readText(fields.backgroundUrl),
    featured: readTextList(fields.featuredImageUrls)
      .slice(0, LIMITS.pictures)
      .map((url) => ({ id: '', url })),
  }
}
