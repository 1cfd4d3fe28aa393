import { asJsonObject, type JsonObject, readRawText, textOf } from '@/core/json'
import { perUser } from '@/core/perUser'
import { joinChanges } from '@/shared/formChanges'
import { createKeptDrafts } from '@/shared/keptDrafts'
import { type PersonaSex, readPersonaSex } from './persona'

/** The user's persona in one save of a story or one archive of a chat. It has priority over all others. */
export interface SavePersona {
  /** Whether this persona is used. Otherwise the one for the agent applies, or the current one. */
  readonly custom: boolean
  readonly name: string
  readonly sex: PersonaSex
  readonly prompt: string
}

const CUSTOM: readonly unknown[] = [true, 1, 'true']

/** Reads the persona from the record of the save or archive. */
export const readSavePersona = (object: JsonObject): SavePersona => ({
  custom: CUSTOM.includes(object.persona_custom),
  name: textOf(object.persona_name).trim(),
  sex: readPersonaSex(object.persona_sex),
  prompt: textOf(object.persona_prompt).trim(),
})

/** Unsaved text for saves and archives. */
export const savePersonaDrafts = perUser(() =>
  createKeptDrafts('save_persona_drafts_v1', (kept): SavePersona => {
    const { custom, name, sex, prompt } = asJsonObject(kept) ?? {}
    return { custom: custom === true, name: readRawText(name), sex: readPersonaSex(sex), prompt: readRawText(prompt) }
  }),
)

/** The body of the request, without the id of the save or archive. */
export const savePersonaToJson = ({ custom, name, sex, prompt }: SavePersona) => ({
  custom,
  name: name.trim(),
  sex,
  prompt: prompt.trim(),
})

/** Adds to the form what another tab has saved since it was opened. */
export const joinSavePersona = (initial: SavePersona, typed: SavePersona, now: SavePersona | undefined): SavePersona =>
  // a persona that was turned off has no content
  now?.custom ? { ...joinChanges(initial, typed, now), custom: typed.custom } : typed

/** A persona that is used must have some content. */
export const isSavePersonaUsable = ({ custom, name, sex, prompt }: SavePersona): boolean =>
  !custom || [name, sex, prompt].some((text) => text.trim() !== '')
