/** A stretch of a text; an action stands in brackets and keeps them. */
export interface ActionSegment {
  readonly text: string
  readonly isAction: boolean
}

const PARTNERS: Record<string, string> = { '）': '（', ')': '(' }

/** Parts what is done from what is said. A bracket that is never closed, or closed by the other kind, is just text. */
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

/** As much as one line of the narrowest bubble holds. A ground or frame over several lines looks like ruled paper. */
export const fitsOneLine = (action: string): boolean => action.length <= 18 && !action.includes('\n')
