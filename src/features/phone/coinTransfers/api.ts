/*
 * Loads a transfer and accepts its coins, with one common text for failures.
 */
import { ApiException, apiGet, apiPost, encodePathSegment, raisingCall } from '@/core/api'
import type { JsonObject } from '@/core/json'
import { findRecord } from '@/shared/microChat/records/findRecord'
import { readTransfer, type Transfer } from './transfer'

const FAILED = '请求失败，请稍后重试'
/**
 * The id is encoded, so special characters in it can't change the path.
 */
const path = (id: string) => `/deziv/chat/transfer/${encodePathSegment(id)}`

export async function fetchTransfer(id: string): Promise<Transfer> {
  const fields = findRecord(await raisingCall(FAILED, apiGet(path(id))))
  // An answer without fields counts as a failure. Otherwise it would be read as a transfer without
  // any data.
  if (Object.keys(fields).length === 0) throw new ApiException(FAILED)
  return readTransfer(fields)
}

/** Accepts the coins. Returns the new message in the chat. */
export const receiveTransfer = async (id: string): Promise<JsonObject> =>
  findRecord(await raisingCall(FAILED, apiPost(`${path(id)}/receive`)))
