const BLOCKS = /<(\/?)(div|table|section|article|details|figure|main|aside|ul|ol|form|style|script)(?=[\s>])[^<>]*>/gi

/**
 * Closes the open elements of a reply that is still being written, and drops an incomplete tag at its end. So the card
 * is shown while it grows, instead of its markup.
 */
export function closeOpenHtml(text: string): string {
  // most replies contain no HTML, and this runs for each new piece of a reply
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
