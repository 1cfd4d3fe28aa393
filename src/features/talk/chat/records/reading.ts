import type { JsonObject } from '@/core/json'

/** The chat's answers come from two generations of the service: the first key wins, the second is its old name. */
export const either = (object: JsonObject, key: string, alias: string): unknown => object[key] ?? object[alias]
