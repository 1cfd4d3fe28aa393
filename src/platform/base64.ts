/** The host's port carries nothing but text. */
export function encodeBase64(bytes: Uint8Array): string {
  const parts: string[] = []
  // one call takes only so many arguments
  for (let start = 0; start < bytes.length; start += 0x8000)
    parts.push(String.fromCharCode(...bytes.subarray(start, start + 0x8000)))
  return btoa(parts.join(''))
}
