import { pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, readText, textOf } from '@/core/json'

/** A tag or a category is its name, or a record with one. */
export function readTagName(value: unknown): string {
  const fields = asJsonObject(value)
  return fields ? pickTextOr(fields, ['name', 'tagName', 'tag_name', 'category']) : readText(value)
}

/** Of an agent of the messenger: a list, or one text with signs between them. Old agents have the same tag twice. */
export function readAgentTags({ model_tag, modelTag, tags, tagList }: JsonObject): string[] {
  const value = model_tag ?? modelTag ?? tags ?? tagList
  const names = Array.isArray(value) ? value.map(readTagName) : textOf(value).split(/[,，、\s]+/)
  return names.filter((name) => name && name !== 'null')
}
