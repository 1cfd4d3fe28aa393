import {
  asJsonObject,
  isAbsent,
  type JsonObject,
  readObjectList,
  readOptionalInt,
  readOptionalText,
  readRawText,
  readText,
  readTextList,
} from '@/core/json'
import { type AgentCommand, parseAgentCommands } from '@/shared/commands'
import type { TagEntry } from '@/shared/records/references'
import { NO_VOICE, type VoiceMixSettings, type VoiceWeight } from '@/shared/records/voiceMix'
import type { AgentDraft, DialogueExample, PromptPreset, Sex, WorldBookEntry } from './agentDraft'

export const MOST_ENTRIES = 30
export const MOST_EXAMPLES = 4

/** Returns the first field that exists, even if its text is empty. */
const pick = (object: JsonObject, ...keys: string[]): unknown =>
  keys.map((key) => object[key]).find((value) => !isAbsent(value))

const isOn = (value: unknown) => value === true || readRawText(value) === '1'

/** Keeps texts exactly as the user wrote them. An earlier version of the service sent "null" for empty ones. */
const readWords = (value: unknown) => (value === 'null' ? '' : readRawText(value))

function readPromptPreset(value: unknown): PromptPreset {
  return ['BLANK', 'USER', 'CUSTOM'].includes(readText(value).toUpperCase()) ? 'BLANK' : 'SYSTEM'
}

function readSex(value: unknown): Sex {
  const text = readText(value)
  return text === '男' || text === '1' ? 1 : text === '女' || text === '2' ? 2 : 0
}

const hasWords = ({ keywords, secondaryKeywords, content }: WorldBookEntry) =>
  keywords.length + secondaryKeywords.length > 0 || content.trim() !== ''

/** Keeps entries that only have keywords: the user may still be writing them. */
const readWorldBook = (value: unknown): WorldBookEntry[] =>
  readObjectList(value, (entry) => ({
    keywords: readTextList(entry.keywords),
    secondaryKeywords: readTextList(pick(entry, 'secondary_keywords', 'secondaryKeywords')),
    content: readRawText(entry.content),
  }))
    .filter(hasWords)
    .slice(0, MOST_ENTRIES)

export function readDialogueExamples(value: unknown): DialogueExample[] {
  const examples = readObjectList(value, (example) => {
    const replies = pick(example, 'agent_replies', 'agentReplies')
    return {
      userText: readRawText(pick(example, 'user_text', 'userText')),
      agentReplies: Array.isArray(replies) ? replies.map((reply) => readRawText(reply)) : [],
    }
  })
  return examples
    .filter(({ userText, agentReplies }) => userText.trim() !== '' || agentReplies.length > 0)
    .slice(0, MOST_EXAMPLES)
}

/** A list of tags, or a text with commas between them. */
function readTags(value: unknown): TagEntry[] {
  const items = Array.isArray(value) ? value : readText(value).split(/[,，]/)
  const tags = items.map((item): TagEntry => {
    const tag = asJsonObject(item)
    if (!tag) return { key: readText(item), name: readText(item) }
    const name = readText(pick(tag, 'name', 'tag_name'))
    return { key: readText(pick(tag, 'id', 'tag_id'), name), name }
  })
  return tags.filter(({ name }) => name !== '')
}

function readVoice(data: JsonObject): VoiceMixSettings {
  const config = asJsonObject(data.voiceConfig) ?? {}
  const list = pick(data, 'voiceWeightList', 'voice_weight_list', 'voice_weight') ?? config.voice_weight_list
  const readWeight = (item: JsonObject): VoiceWeight => ({
    voiceId: readText(pick(item, 'voice_id', 'voiceId', 'id')),
    weight: readOptionalInt(item.weight) ?? 100,
  })
  const weights = readObjectList(list, readWeight).filter(({ voiceId }) => voiceId !== '')
  const single = readOptionalText(pick(data, 'voice_id', 'voiceId') ?? config.voice_id)
  if (weights.length === 0 && single) weights.push({ voiceId: single, weight: 100 })
  if (weights.length === 0) return NO_VOICE
  const speed = Number(readText(data.speed ?? config.speed, '1'))
  return {
    weights,
    speed: Number.isFinite(speed) ? speed : 1,
    pitch: readOptionalInt(data.pitch ?? config.pitch) ?? 0,
  }
}

/** An agent is private unless the service clearly says otherwise. */
function readIsPrivate(data: JsonObject): boolean {
  const before = readOptionalInt(pick(data, 'pre_status', 'preStatus'))
  return before === undefined ? readOptionalInt(data.status) !== 1 : before === 5
}

/** Reads an existing agent for its form. Commands and display rules are loaded separately. */
export function readEditedAgent(data: JsonObject): Omit<AgentDraft, 'displayRules' | 'commands'> {
  const musicId = readOptionalText(data.background_music_id)
  return {
    name: readWords(pick(data, 'model_name', 'name')),
    sex: readSex(pick(data, 'sex', 'gender')),
    introduction: readWords(data.model_introduction),
    motto: readWords(data.model_motto),
    openingRemarks: readWords(pick(data, 'model_opening_remarks', 'opening_remarks', 'openingLine')),
    setting: readWords(pick(data, 'promote', 'prompt')),
    promptPreset: readPromptPreset(pick(data, 'prompt_preset', 'promptPreset')),
    dialogueExamples: readDialogueExamples(pick(data, 'dialogue_examples', 'dialogueExamples')),
    worldBook: readWorldBook(pick(data, 'world_book', 'worldBook')),
    hasBeauty: isOn(data.has_beauty),
    allowScript: isOn(data.allow_script),
    categoryId: readOptionalText(pick(data, 'first_type_id', 'category_id', 'type_id')),
    tags: readTags(pick(data, 'tag_names', 'tags', 'tag_list')),
    music: musicId ? { id: musicId, name: readText(data.background_music_name, '已选择背景音乐') } : undefined,
    voice: readVoice(data),
    isPrivate: readIsPrivate(data),
    allowUserStory: isOn(data.allow_user_story),
    forceTokenBilling: isOn(data.force_token_billing),
    screenshotProtected: isOn(data.screenshot_protected),
    pictureUrl: readText(pick(data, 'background_url', 'avatar_url', 'backgroundImage', 'avatarUrl')),
    videoUrl: readText(data.background_video_url),
  }
}

/** The editor identifies commands by their id, so each gets a unique one. */
export function readEditedCommands(value: unknown): AgentCommand[] {
  const known = new Set<string>()
  return parseAgentCommands(value).map((command, place) => {
    const id = command.id && !known.has(command.id) ? command.id : `temp_${place}`
    known.add(id)
    return { ...command, id }
  })
}

/** Reads a draft. It contains its commands, and is public unless it says otherwise. */
export const readAgentDraft = (data: JsonObject): Omit<AgentDraft, 'displayRules'> => ({
  ...readEditedAgent(data),
  isPrivate: readText(data.status) === '0',
  commands: readEditedCommands(pick(data, 'agent_commands', 'commands')),
})
