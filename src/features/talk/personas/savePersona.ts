import { asJsonObject, type JsonObject, readRawText, textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import { createKeptDrafts } from '@/shared/keptDrafts'
import { type PersonaSex, readPersonaSex } from './persona'

/** Who the user is in a single save of a story or archive of a chat. It goes before every other persona there. */
export interface SavePersona {
  /** Whether it is in force; otherwise the save follows the others. */
  readonly custom: boolean
  readonly name: string
  readonly sex: PersonaSex
  readonly prompt: string
}

const CUSTOM: readonly unknown[] = [true, 1, 'true']

/** From the record of the save or archive. */
export const readSavePersona = (object: JsonObject): SavePersona => ({
  custom: CUSTOM.includes(object.persona_custom),
  name: textOf(object.persona_name).trim(),
  sex: readPersonaSex(object.persona_sex),
  prompt: textOf(object.persona_prompt).trim(),
})

/** What was typed for a save or archive and not stored yet. */
export const savePersonaDrafts = perUser(() =>
  createKeptDrafts('save_persona_drafts_v1', (kept): SavePersona => {
    const { custom, name, sex, prompt } = asJsonObject(kept) ?? {}
    return { custom: custom === true, name: readRawText(name), sex: readPersonaSex(sex), prompt: readRawText(prompt) }
  }),
)

/** What the service stores, beside the id of the save or archive. */
export const savePersonaToJson = ({ custom, name, sex, prompt }: SavePersona) => ({
  custom,
  name: name.trim(),
  sex,
  prompt: prompt.trim(),
})

/** One that is in force must say something. */
export const isSavePersonaUsable = ({ custom, name, sex, prompt }: SavePersona): boolean =>
  !custom || [name, sex, prompt].some((text) => text.trim() !== '')
