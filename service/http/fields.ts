import { asJsonObject, type JsonObject } from '@/core/json'
import { refuse } from './answers'

interface Values {
  text: string
  /** A text or a whole number, converted to text. */
  id: string
  int: number
  number: number
  bool: boolean
  list: unknown[]
  object: JsonObject
  file: File
  any: unknown
}

export type Kind = keyof Values

/** The fields of a request with their kinds; "?" marks optional ones. */
export type Fields = Readonly<Record<string, Kind | `${Kind}?`>>

export type Read<F extends Fields> = {
  [Name in keyof F]: F[Name] extends `${infer K extends Kind}?` ? Values[K] | undefined : Values[F[Name] & Kind]
}

const isWhole = (value: unknown) => Number.isInteger(value) || /^[+-]?\d+$/.test(String(value))

/**
 * Each reader returns undefined if the value isn't of its kind. In addresses and forms all values are texts: with
 * `spelt`, a text may represent a number or boolean.
 */
const readers: { [K in Kind]: (value: unknown, spelt: boolean) => Values[K] | undefined } = {
  text: (value) => (typeof value === 'string' ? value : undefined),
  id: (value) => (typeof value === 'string' || Number.isInteger(value) ? String(value) : undefined),
  int: (value, spelt) => ((spelt || typeof value === 'number') && isWhole(value) ? Number(value) : undefined),
  number: (value, spelt) =>
    (spelt || typeof value === 'number') && Number.isFinite(Number(value)) ? Number(value) : undefined,
  bool: (value, spelt) => (spelt && (value === 'true' || value === 'false') ? value === 'true' : readTruth(value)),
  list: (value) => (Array.isArray(value) ? value : undefined),
  object: asJsonObject,
  file: (value) => (value instanceof File ? value : undefined),
  any: (value) => value,
}

const readTruth = (value: unknown) => (typeof value === 'boolean' ? value : undefined)

/** Refuses the request when a field is missing or of another kind. */
export function readFields<F extends Fields>(where: string, fields: F, given: JsonObject, spelt: boolean): Read<F> {
  const read: Record<string, unknown> = {}
  for (const [name, wanted] of Object.entries(fields)) {
    const kind = wanted.replace('?', '') as Kind
    const isOptional = wanted.endsWith('?')
    const value = given[name]
    if (value === undefined || value === null || (value === '' && !(isOptional && kind === 'text'))) {
      if (isOptional) continue
      throw refuse(400, `缺少参数 ${name}`, { status: 400, wrong: `${where} "${name}" is missing` })
    }
    read[name] = readers[kind](value, spelt)
    if (read[name] === undefined)
      throw refuse(400, `参数 ${name} 格式错误`, { status: 400, wrong: `${where} "${name}" is no ${kind}` })
  }
  return read as Read<F>
}
