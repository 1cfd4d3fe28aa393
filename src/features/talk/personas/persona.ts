import { type JsonObject, readObjectList, readRawText, textOf } from '@/core/json'
import { graphemes } from '@/ui/text/graphemes'

/** Who the user is for the agents. Users can have several personas, and one of them is the current one. */
export interface Persona {
  readonly id: string
  readonly title: string
  readonly personaName: string
  /** There are several spellings. Read it with `readPersonaSex`. */
  readonly personaSex: string
  readonly personaPrompt: string
  /** The text of a nudge by the user, such as "拍了拍你的肩". */
  readonly pokeText: string
  readonly isActive: boolean
}

/** Empty if the user hasn't chosen one. */
export type PersonaSex = '' | 'male' | 'female' | 'other'

export interface PersonaDraft {
  readonly title: string
  readonly personaName: string
  readonly personaSex: PersonaSex
  readonly personaPrompt: string
  readonly pokeText: string
}

const SEXES: ReadonlyMap<string, PersonaSex> = new Map([
  ['male', 'male'],
  ['m', 'male'],
  ['1', 'male'],
  ['男', 'male'],
  ['female', 'female'],
  ['f', 'female'],
  ['0', 'female'],
  ['女', 'female'],
  ['other', 'other'],
  ['其他', 'other'],
])

export const readPersonaSex = (value: unknown): PersonaSex => SEXES.get(textOf(value).trim().toLowerCase()) ?? ''

export const SEX_LABELS: Readonly<Record<PersonaSex, string>> = { '': '', male: '男', female: '女', other: '其他' }

const UNTITLED = '未命名人设'

/** For lists, which need a title even if it is empty. */
export const titleOf = ({ title }: Pick<Persona, 'title'>): string => title.trim() || UNTITLED

const isActive = (value: unknown) => value === true || textOf(value) === '1'

export const readPersona = (object: JsonObject): Persona => ({
  id: textOf(object.id),
  title: textOf(object.title ?? UNTITLED),
  personaName: textOf(object.persona_name),
  personaSex: textOf(object.persona_sex),
  personaPrompt: textOf(object.persona_prompt),
  pokeText: textOf(object.poke_text),
  isActive: isActive(object.is_active ?? object.isActive),
})

export const activeFirst = (personas: readonly Persona[]): Persona[] =>
  personas.toSorted((a, b) => Number(b.isActive) - Number(a.isActive))

export const readPersonaList = (data: unknown): Persona[] => activeFirst(readObjectList(data, readPersona))

/** The content of the persona in one line. */
export function personaSummary(persona: Persona, nothing = '未填写设定'): string {
  const parts = [
    persona.personaName.trim(),
    SEX_LABELS[readPersonaSex(persona.personaSex)],
    persona.personaPrompt.trim(),
  ]
  return parts.filter(Boolean).join(' · ') || nothing
}

export const personaInitial = ({ personaName }: Persona): string => graphemes(personaName.trim())[0] ?? '我'

/** Turns a persona, or a draft that was kept on the device, into the content of the editor. */
export const draftOf = (persona?: Omit<Persona, 'id' | 'isActive'>): PersonaDraft => ({
  title: persona?.title ?? '',
  personaName: persona?.personaName ?? '',
  personaSex: readPersonaSex(persona?.personaSex),
  personaPrompt: persona?.personaPrompt ?? '',
  pokeText: persona?.pokeText ?? '',
})

/** Reads a draft that was kept on the device. */
export const readPersonaDraft = (object: JsonObject): PersonaDraft => ({
  title: readRawText(object.title),
  personaName: readRawText(object.personaName),
  personaSex: readPersonaSex(object.personaSex),
  personaPrompt: readRawText(object.personaPrompt),
  pokeText: readRawText(object.pokeText),
})

/** Whether the persona has the content of the draft. */
export const holdsDraft = (persona: Persona, draft: PersonaDraft): boolean =>
  readPersonaSex(persona.personaSex) === draft.personaSex &&
  (['title', 'personaName', 'personaPrompt', 'pokeText'] as const).every(
    (field) => persona[field].trim() === draft[field].trim(),
  )
