import { type JsonObject, readRawText, textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import { createKeptDrafts } from './keptDrafts'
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
  createKeptDrafts<SavePersona>('save_persona_drafts_v1', (object) => ({
    custom: object.custom === true,
    name: readRawText(object.name),
    sex: readPersonaSex(object.sex),
    prompt: readRawText(object.prompt),
  })),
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
