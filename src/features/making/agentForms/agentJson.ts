/*
 * Turns an `AgentDraft` into request bodies, one form for new agents and their drafts and one for
 * edits of existing agents. `writeAgent` builds the fields that both share; `draftToJson` adds the
 * draft's id, the complete commands and some values derived from the same draft, while
 * `agentEditBody` adds just the agent's id. The tests for complete and begun commands look at
 * trimmed texts, so spaces alone count as nothing.
 */
import { type AgentCommand, commandToJson } from '@/shared/commands'
import { voiceSummary, voiceWeightToJson } from '@/shared/records/voiceMix'
import type { AgentDraft, DialogueExample, Sex, WorldBookEntry } from './agentDraft'

/**
 * These words are sent to the service as values, so they must not be translated or reworded like
 * interface texts.
 */
const SEX_WORDS: Record<Sex, string> = { 0: '未设定', 1: '男', 2: '女' }

/**
 * Filtering after trimming also removes entries that consist of spaces: [" a ", "  "] becomes
 * ["a"].
 */
const trimAll = (texts: readonly string[]) => texts.map((text) => text.trim()).filter(Boolean)

const worldBookEntryToJson = ({ keywords, secondaryKeywords, content }: WorldBookEntry) => ({
  keywords: trimAll(keywords),
  secondary_keywords: trimAll(secondaryKeywords),
  content: content.trim(),
})

export const dialogueExampleToJson = ({ userText, agentReplies }: DialogueExample) => ({
  user_text: userText.trim(),
  agent_replies: trimAll(agentReplies),
})

/** Only complete commands are sent. Without a name or a prompt, a command can't be used. */
export const isCompleteCommand = ({ name, prompt }: AgentCommand) => name.trim() !== '' && prompt.trim() !== ''

/** Whether the user has written anything into the command. */
export const isBegunCommand = ({ name, description, prompt }: AgentCommand) =>
  (name + description + prompt).trim() !== ''

function writeAgent(draft: AgentDraft) {
  const { voice, pictureUrl } = draft
  // Without a voice, speed and pitch go out as 1 and 0 whatever the draft still holds, so a
  // removed voice leaves no settings behind.
  const hasVoice = voice.weights.length > 0
  // One picture serves as both background and avatar. `voice_id` names just the first voice of the
  // mix, and `voiceWeightList` carries the whole mix. The URLs use `||` because an unset one is an
  // empty string, which `??` would not turn into null.
  return {
    model_name: draft.name,
    sex: SEX_WORDS[draft.sex],
    model_introduction: draft.introduction,
    model_motto: draft.motto,
    model_opening_remarks: draft.openingRemarks,
    promote: draft.setting,
    prompt_preset: draft.promptPreset,
    dialogue_examples: draft.dialogueExamples.map(dialogueExampleToJson),
    world_book: draft.worldBook.map(worldBookEntryToJson),
    first_type_id: draft.categoryId ?? null,
    tag_names: draft.tags.map(({ key, name }) => ({ id: key, name })),
    background_music_id: draft.music?.id ?? null,
    background_music_name: draft.music?.name ?? null,
    status: draft.isPrivate ? 0 : 1,
    allow_user_story: draft.allowUserStory,
    force_token_billing: draft.forceTokenBilling,
    screenshot_protected: draft.screenshotProtected,
    has_beauty: draft.hasBeauty ? 1 : 0,
    allow_script: draft.allowScript ? 1 : 0,
    speed: hasVoice ? voice.speed : 1,
    pitch: hasVoice ? voice.pitch : 0,
    voice_name: hasVoice ? voiceSummary(voice) : null,
    voice_id: voice.weights[0]?.voiceId ?? null,
    voiceWeightList: voice.weights.map(voiceWeightToJson),
    background_url: pictureUrl || null,
    avatar_url: pictureUrl || null,
    background_video_url: draft.videoUrl || null,
  }
}

/** For new agents and their drafts. Display rules are saved separately, once the agent exists. */
export const draftToJson = (draft: AgentDraft, draftId?: string) => ({
  draft_id: draftId ?? null,
  ...writeAgent(draft),
  agent_commands: draft.commands.filter(isCompleteCommand).map(commandToJson),
  classify_id: draft.categoryId ?? null,
  has_voice: draft.voice.weights.length > 0,
  has_more_voice: draft.voice.weights.length > 1,
  background_type: draft.videoUrl ? 1 : 0,
})

/** For existing agents. Their commands and display rules are saved separately. */
export const agentEditBody = (draft: AgentDraft, agentId: string) => ({ model_id: agentId, ...writeAgent(draft) })
