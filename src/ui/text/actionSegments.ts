/** A part of a text. Actions are in brackets, which are included. */
export interface ActionSegment {
  readonly text: string
  readonly isAction: boolean
}

const PARTNERS: Record<string, string> = { '）': '（', ')': '(' }

/**
 * Separates actions in brackets from speech. A bracket that is never closed, or closed by another kind, is normal text.
 */
export function splitActionSegments(text: string): readonly ActionSegment[] {
  const segments: ActionSegment[] = []
  const add = (start: number, end: number, isAction: boolean) => {
    if (start < end) segments.push({ text: text.slice(start, end), isAction })
  }
  let open: string[] = []
  let opened = 0
  let pending = 0
  for (let at = 0; at < text.length; at++) {
    const sign = text[at] as string
    if (sign === '（' || sign === '(') {
      if (open.length === 0) opened = at
      open.push(sign)
      continue
    }
    const partner = PARTNERS[sign]
    if (!partner || open.length === 0) continue
    if (open.pop() !== partner) {
      open = []
    } else if (open.length === 0) {
      add(pending, opened, false)
      add(opened, at + 1, true)
      pending = at + 1
    }
  }
  add(pending, text.length, false)
  return segments
}

/**
 * Whether an action fits into one line of the narrowest bubble. Only then does it get a background or frame, which
 * would look bad over several lines.
 */
export const fitsOneLine = (action: string): boolean => action.length <= 18 && !action.includes('\n')
