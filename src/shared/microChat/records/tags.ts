import { pickTextOr } from '@/core/fields'
import { asJsonObject, type JsonObject, readText, textOf } from '@/core/json'

/** Reads a tag or a category, which is a text or a record with a name. */
export function readTagName(value: unknown): string {
  const fields = asJsonObject(value)
  return fields ? pickTextOr(fields, ['name', 'tagName', 'tag_name', 'category']) : readText(value)
}

/**
 * Reads the tags of an agent in the messenger, which are a list or a text with separators. Old agents can have the same
 * tag twice.
 */
export function readAgentTags({ model_tag, modelTag, tags, tagList }: JsonObject): string[] {
  const value = model_tag ?? modelTag ?? tags ?? tagList
  const names = Array.isArray(value) ? value.map(readTagName) : textOf(value).split(/[,，、\s]+/)
  return names.filter((name) => name && name !== 'null')
}
