const colors = ['#3d3566', '#2f4a66', '#2f5a54', '#5a4a2f', '#663d4d', '#4d3d66', '#3a5238', '#5c4036']

/** What a picture lies on while it loads: always the same color for the same picture. */
export function avatarPlaceholderColor(pictureUrl: string): string {
  let hash = 0
  for (const letter of pictureUrl) hash = (hash * 31 + (letter.codePointAt(0) ?? 0)) >>> 0
  return colors[hash % colors.length] ?? ''
}
