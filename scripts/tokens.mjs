// Finds colors that are written out although a token of the app's dark look has the same value. Run directly, it
// replaces them by the tokens.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

/** Files with canvas code or documents for frames, which can't use tokens. */
const ON_ITS_OWN = /paint|poster|Document|\.test\.|tokens\.css|color\.ts/i
/** Colors that may be written out, even if a token has the same value. */
const EVERYBODYS = ['#fff', '#ffffff', '#000']

const [, look = ''] = /\[data-look='dark'\] \{(.*?)\n\}/s.exec(readFileSync('src/ui/tokens.css', 'utf8')) ?? []
/** "140 123 255" → "--accent"; the first token of a color counts */
const tokens = new Map()
for (const [, token, value] of look.matchAll(/(--[\w-]+): (#[\da-f]{6});/g)) {
  const channels = channelsOf(value)
  if (!EVERYBODYS.includes(value) && !tokens.has(channels)) tokens.set(channels, token)
}

function channelsOf(hex) {
  return [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)).join(' ')
}

const LITERAL = /(#[\da-f]{6})\b|\brgba?\((\d+)[ ,]+(\d+)[ ,]+(\d+)(?:\s*[/,]\s*([\d.]+%?))?\)/gi

/** The colors in a file that should be tokens, with their replacements. */
export function findTypedColors(file, text) {
  if (ON_ITS_OWN.test(file)) return []
  return [...text.matchAll(LITERAL)].flatMap(([literal, hex, red, green, blue, opacity]) => {
    const token = tokens.get(hex ? channelsOf(hex) : `${red} ${green} ${blue}`)
    if (!token) return []
    const share = opacity?.endsWith('%') ? opacity : `${+(opacity * 100).toFixed(1)}%`
    return [{ literal, better: opacity ? `color-mix(in srgb, var(${token}) ${share}, transparent)` : `var(${token})` }]
  })
}

if (process.argv[1] === fileURLToPath(import.meta.url))
  for (const entry of readdirSync('src', { recursive: true, withFileTypes: true })) {
    if (!entry.isFile() || !/\.(tsx?|css)$/.test(entry.name)) continue
    const file = join(entry.parentPath, entry.name)
    const text = readFileSync(file, 'utf8')
    const found = findTypedColors(file, text)
    if (found.length > 0)
      writeFileSync(
        file,
        found.reduce((mended, { literal, better }) => mended.replace(literal, () => better), text),
      )
  }
