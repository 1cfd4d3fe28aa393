import type { JsonObject } from '@/core/json'

/** Reads a field that has another name in older parts of the service. `key` has precedence over `alias`. */
export const either = (object: JsonObject, key: string, alias: string): unknown => object[key] ?? object[alias]
