/** Needed because only text can be sent to the host. */
export function encodeBase64(bytes: Uint8Array): string {
  const parts: string[] = []
  // in pieces, because the number of arguments of a call is limited
  for (let start = 0; start < bytes.length; start += 0x8000)
    parts.push(String.fromCharCode(...bytes.subarray(start, start + 0x8000)))
  return btoa(parts.join(''))
}
