// Writes the names of all icons as a type. Run it after updating the icon package.
import { readdirSync, writeFileSync } from 'node:fs'

const names = readdirSync('node_modules/@material-design-icons/svg/round').map((file) => `'${file.slice(0, -4)}'`)
const lines = ['// Written by scripts/iconNames.mjs.', 'export type RoundIcon =']
for (const name of names) {
  if (`${lines.at(-1)} | ${name}`.length > 118 || lines.length === 2) lines.push(`  | ${name}`)
  else lines[lines.length - 1] += ` | ${name}`
}
writeFileSync('src/ui/icons/names.ts', `${lines.join('\n')}\n`)
