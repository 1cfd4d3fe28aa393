const BLOCKS = /<(\/?)(div|table|section|article|details|figure|main|aside|ul|ol|form|style|script)(?=[\s>])[^<>]*>/gi

/**
 * A reply that is still being written, as it would read if it ended here: an element that stands open is closed, and
 * half a tag at the end is left out. So a card grows in its place instead of showing its markup until it is done.
 */
export function closeOpenHtml(text: string): string {
  // most replies are words, and each is read anew with every piece that arrives
  if (!text.includes('<') && !text.includes('```')) return text
  const lastTag = text.lastIndexOf('<')
  const whole = lastTag >= 0 && !text.includes('>', lastTag) ? text.slice(0, lastTag) : text
  let open = ''
  let depth = 0
  for (const [, isClosing, name = ''] of whole.matchAll(BLOCKS)) {
    const tag = name.toLowerCase()
    if (depth === 0) open = tag
    if (tag === open && (!isClosing || depth > 0)) depth += isClosing ? -1 : 1
  }
  const closed = whole + `</${open}>`.repeat(depth)
  const fences = closed.match(/^[ \t]*```/gm)?.length ?? 0
  return fences % 2 ? `${closed}\n\`\`\`` : closed
}
