import { pickMessageText } from '../fields'
import { asJsonObject, type JsonObject, parseJson } from '../json'

function readBody(body: unknown): JsonObject {
  if (typeof body !== 'string') return asJsonObject(body) ?? {}
  try {
    return asJsonObject(parseJson(body)) ?? {}
  } catch {
    return {}
  }
}

/** Why the service has banned the account, if that is what a refusal says. */
export function readBanReason(refusal: unknown): string | undefined {
  const message = pickMessageText(readBody(refusal), ['message', 'msg'])
  return message?.includes('封禁') ? message : undefined
}
