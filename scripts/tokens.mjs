// Finds colors that are typed out although a token of the app's own look has the same value.
import { readFileSync } from 'node:fs'

/** A canvas and documents in frames of their own know no tokens; white and black are everybody's. */
const ON_ITS_OWN = /paint|poster|Document|\.test\.|tokens\.css|color\.ts/i
const EVERYBODYS = ['#fff', '#ffffff', '#000']

const [, look = ''] = /\[data-look='dark'\] \{(.*?)\n\}/s.exec(readFileSync('src/ui/tokens.css', 'utf8')) ?? []
/** "140 123 255" → "--accent"; of several tokens the first counts */
const tokens = new Map()
for (const [, token, value] of look.matchAll(/(--[\w-]+): (#[\da-f]{6});/g)) {
  const channels = channelsOf(value)
  if (!EVERYBODYS.includes(value) && !tokens.has(channels)) tokens.set(channels, token)
}

function channelsOf(hex) {
  return [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)).join(' ')
}

const LITERAL = /(#[\da-f]{6})\b|\brgba?\((\d+)[ ,]+(\d+)[ ,]+(\d+)(?:\s*[/,]\s*([\d.]+%?))?\)/gi

/** What stands there, and what should. */
export function findTypedColors(file, text) {
  if (ON_ITS_OWN.test(file)) return []
  return [...text.matchAll(LITERAL)].flatMap(([literal, hex, red, green, blue, opacity]) => {
    const token = tokens.get(hex ? channelsOf(hex) : `${red} ${green} ${blue}`)
    if (!token) return []
    const share = opacity?.endsWith('%') ? opacity : `${+(opacity * 100).toFixed(1)}%`
    return [{ literal, better: opacity ? `color-mix(in srgb, var(${token}) ${share}, transparent)` : `var(${token})` }]
  })
}
