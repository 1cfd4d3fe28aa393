import { graphemes } from '@/ui/text/graphemes'

/** Punctuation that never begins a line. It may exceed the line's width instead. */
const CLOSING = /^[，。！？、；：”’）》」』…,.!?;:)]$/

/** Breaks a text into lines of the given width. If there are too many, the last one ends with "…". */
export function wrapText(text: string, width: number, mostLines: number, measure: (part: string) => number): string[] {
  const lines: string[] = []
  let line = ''
  for (const sign of graphemes(text.trim())) {
    const isBreak = sign === '\n' || sign === '\r\n'
    if (!isBreak && (CLOSING.test(sign) || measure(line + sign) <= width)) {
      line += sign
      continue
    }
    if (lines.length === mostLines - 1) return [...lines, cutToFit(line, width, measure)]
    lines.push(line.trimEnd())
    line = isBreak ? '' : sign.trimStart()
  }
  return line ? [...lines, line] : lines
}

function cutToFit(line: string, width: number, measure: (part: string) => number): string {
  const signs = [...graphemes(line)]
  while (signs.length > 0 && measure(`${signs.join('')}…`) > width) signs.pop()
  return `${signs.join('')}…`
}

/**
 * Makes the agent's color light enough for black backgrounds: first as light as its hue allows, then mixed with white.
 */
export function readableAccent(color: string): string {
  const channels = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16))
  const strongest = Math.max(...channels)
  const [red = 0, green = 0, blue = 0] = channels.map((channel) => (strongest ? channel / strongest : 1))
  const brightness = 0.299 * red + 0.587 * green + 0.114 * blue
  const white = Math.max(0, (0.7 - brightness) / (1 - brightness))
  const write = (channel: number) =>
    Math.round(255 * (channel + (1 - channel) * white))
      .toString(16)
      .padStart(2, '0')
  return `#${write(red)}${write(green)}${write(blue)}`
}
