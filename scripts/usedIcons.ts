import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

const PACKAGE = '@material-design-icons/svg'
const MODULE = 'virtual:used-icons'
const RESOLVED = `\0${MODULE}`

const known = new Set(readdirSync(`node_modules/${PACKAGE}/round`).map((file) => file.slice(0, -'.svg'.length)))

/** "lock_outlined" is "outlined/lock.svg". A few icons have names that end like this anyway. */
function findFile(name: string): string | undefined {
  if (known.has(name)) return `${PACKAGE}/round/${name}.svg`
  const [, base = '', style] = /^(.*)_(outlined|filled)$/.exec(name) ?? []
  return known.has(base) ? `${PACKAGE}/${style}/${base}.svg` : undefined
}

const iconsIn = (source: string): string[] =>
  [...source.matchAll(/['"]([a-z0-9_]+)['"]/g)].flatMap(([, name = '']) => (findFile(name) ? name : []))

const readSources = () =>
  readdirSync('src', { recursive: true, withFileTypes: true })
    .filter(({ name, parentPath }) => /\.tsx?$/.test(name) && !/\.test\./.test(name) && !parentPath.endsWith('icons'))
    .map(({ name, parentPath }) => readFileSync(join(parentPath, name), 'utf8'))

/**
 * Adds every icon to the build whose name appears in a source file, so nobody has to list them. Another word that
 * happens to be the name of an icon costs about 200 bytes.
 */
export function usedIcons(): Plugin {
  let used = new Set<string>()
  return {
    name: 'used-icons',
    resolveId: (id) => (id === MODULE ? RESOLVED : undefined),
    load(id) {
      if (id !== RESOLVED) return undefined
      used = new Set(readSources().flatMap(iconsIn))
      const names = [...used].sort()
      const imports = names.map((name, index) => `import icon${index} from '${findFile(name)}?raw'`)
      return `${imports.join('\n')}\nexport default { ${names.map((name, index) => `'${name}': icon${index}`).join(', ')} }`
    },
    /** An edited file may use a new icon. */
    async hotUpdate({ file, modules, read }) {
      const module = this.environment.moduleGraph.getModuleById(RESOLVED)
      if (!module || !/\.tsx?$/.test(file) || iconsIn(await read()).every((name) => used.has(name))) return undefined
      return [...modules, module]
    },
  }
}
