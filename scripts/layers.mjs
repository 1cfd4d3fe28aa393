// Checks the direction of imports: app → features → shared → ui → core → platform. A feature is a folder in its wing,
// and others may only import its index.ts. Neither features nor wings may depend on each other in a circle. Also checks
// a few rules that types can't express.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize, sep } from 'node:path'
import { findTypedColors } from './tokens.mjs'
import { findToldFailures } from './toldFailures.mjs'

/** All three forms: `import … from 'x'` (and export), `import 'x'`, `import('x')`. */
const IMPORT = /\b(?:import|export)(?:\s+(type\s)?(?:[^'"();]*?\sfrom\s+)?|\(\s*)['"]([^'"]+)['"]/g
/**
 * With such a selector the browser computes the styles of all elements of that kind again whenever any element is added
 * or removed.
 */
const AFTER_ANY_ELEMENT = /(?:^|[\s>])(?:\*|[a-z][a-z0-9]*) [+~] [^{}]*\{/m
const LAYERS = ['platform', 'core', 'ui', 'shared', 'features', 'app']
const files = readdirSync('src', { recursive: true, withFileTypes: true })
  .filter((entry) => entry.isFile() && /\.(tsx?|css)$/.test(entry.name))
  .map((entry) => join(entry.parentPath, entry.name))

const faults = []
/**
 * The features that a feature such as "talk/chat" uses. Type-only imports don't count, because they don't exist at
 * runtime.
 */
const uses = new Map()
/** The wings that each wing uses. */
const wingUses = new Map()
const note = (map, from, to) => map.set(from, new Set([...(map.get(from) ?? []), to]))

for (const file of files) {
  const [, layer, wing, feature, ...within] = file.split(sep)
  if (layer === 'features' && within.length === 0)
    faults.push(`${file}: a feature is a folder in its wing, src/features/WING/FEATURE`)
  if (/\.test\.tsx?$/.test(file)) continue
  const text = readFileSync(file, 'utf8')
  for (const { literal, better } of findTypedColors(file, text)) faults.push(`${file}: ${literal} is ${better}`)
  for (const line of findToldFailures(file, text))
    faults.push(
      `${file}:${line}: tell a failure with tellFailure(), or ask isFailureTold(): a dialog may say it already`,
    )
  const [afterAny] = (file.endsWith('.css') && AFTER_ANY_ELEMENT.exec(text)) || []
  if (afterAny) faults.push(`${file}: "${afterAny.trim()}" is slow everywhere: write :not(:first-child)`)
  if (layer !== 'core' && !/\/api\.ts$/.test(file) && /\bapi(Get|Post|Put|Delete|Stream|File|Client)\b/.test(text))
    faults.push(`${file}: requests stand in the api.ts of their folder, one function for each`)
  for (const [, kind, name] of text.matchAll(IMPORT)) {
    if (!name.startsWith('.') && !name.startsWith('@/')) continue
    const target = name.startsWith('@/') ? join('src', name.slice(2)) : normalize(join(dirname(file), name))
    const [, toLayer, toWing, toFeature, ...inside] = target.split(sep)
    if (LAYERS.indexOf(toLayer) > LAYERS.indexOf(layer)) faults.push(`${file}: ${layer} may not import ${target}`)
    if (toLayer !== 'features' || (layer === 'features' && toWing === wing && toFeature === feature)) continue
    if (inside.length > 0 && inside[0] !== 'index' && layer !== 'app')
      faults.push(`${file}: import ${toWing}/${toFeature} through its index.ts`)
    if (layer !== 'features' || kind) continue
    note(uses, `${wing}/${feature}`, `${toWing}/${toFeature}`)
    if (toWing !== wing) note(wingUses, wing, toWing)
  }
}

function findCircles(what, map) {
  const visit = (one, path) => {
    const circle = path.includes(one) && path.slice(path.indexOf(one))
    if (!circle) for (const next of map.get(one) ?? []) visit(next, [...path, one])
    // a circle is found once from each of its members: report it only once
    else if (one === circle.toSorted()[0]) faults.push(`${what} in a circle: ${[...circle, one].join(' → ')}`)
  }
  for (const one of map.keys()) visit(one, [])
}
findCircles('features', uses)
findCircles('wings', wingUses)

for (const fault of new Set(faults)) console.error(fault)
process.exit(faults.length > 0 ? 1 : 0)
