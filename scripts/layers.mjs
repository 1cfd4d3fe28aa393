// Checks the direction of imports: app → features → shared → ui → core → platform. A feature uses another one
// only through its index.ts, and features never depend on each other in a circle. Also a few habits that types can't see.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize, sep } from 'node:path'
import { findTypedColors } from './tokens.mjs'
import { findToldFailures } from './toldFailures.mjs'

/** All three forms: `import … from 'x'` (and export), `import 'x'`, `import('x')`. */
const IMPORT = /\b(?:import|export)(?:\s+(type\s)?(?:[^'"();]*?\sfrom\s+)?|\(\s*)['"]([^'"]+)['"]/g
const LAYERS = ['platform', 'core', 'ui', 'shared', 'features', 'app']
const files = readdirSync('src', { recursive: true, withFileTypes: true })
  .filter((entry) => entry.isFile() && /\.(tsx?|css)$/.test(entry.name))
  .map((entry) => join(entry.parentPath, entry.name))

const faults = []
/** feature → the features whose code it runs; type-only imports leave nothing behind and can't form a circle */
const uses = new Map()

for (const file of files) {
  if (/\.test\.tsx?$/.test(file)) continue
  const [, layer, feature] = file.split(sep)
  const text = readFileSync(file, 'utf8')
  for (const { literal, better } of findTypedColors(file, text)) faults.push(`${file}: ${literal} is ${better}`)
  for (const line of findToldFailures(file, text))
    faults.push(
      `${file}:${line}: tell a failure with tellFailure(), or ask isFailureTold(): a dialog may say it already`,
    )
  if (layer !== 'core' && !/\/api\.ts$/.test(file) && /\bapi(Get|Post|Put|Delete|Stream|Client)\b/.test(text))
    faults.push(`${file}: requests stand in the api.ts of their folder, one function for each`)
  for (const [, kind, name] of text.matchAll(IMPORT)) {
    if (!name.startsWith('.') && !name.startsWith('@/')) continue
    const target = name.startsWith('@/') ? join('src', name.slice(2)) : normalize(join(dirname(file), name))
    const [, toLayer, toFeature, ...inside] = target.split(sep)
    if (LAYERS.indexOf(toLayer) > LAYERS.indexOf(layer)) faults.push(`${file}: ${layer} may not import ${target}`)
    if (toLayer !== 'features' || (layer === 'features' && toFeature === feature)) continue
    if (inside.length > 0 && inside[0] !== 'index' && layer !== 'app')
      faults.push(`${file}: import ${toFeature} through its index.ts`)
    if (layer === 'features' && !kind) uses.set(feature, new Set([...(uses.get(feature) ?? []), toFeature]))
  }
}

const visit = (feature, path) => {
  if (path.includes(feature)) {
    faults.push(`features in a circle: ${[...path.slice(path.indexOf(feature)), feature].join(' → ')}`)
    return
  }
  for (const next of uses.get(feature) ?? []) visit(next, [...path, feature])
}
for (const feature of uses.keys()) visit(feature, [])

for (const fault of new Set(faults)) console.error(fault)
process.exit(faults.length > 0 ? 1 : 0)
