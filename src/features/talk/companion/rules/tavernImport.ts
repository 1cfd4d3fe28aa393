import { asJsonObject, isAbsent, type JsonObject, textOf } from '@/core/json'
import type { DisplayRule } from '@/shared/displayRules'

export interface TavernImportResult {
  readonly rules: readonly DisplayRule[]
  /** The names of settings that the scripts use but display rules don't have. */
  readonly ignored: readonly string[]
}

/** Settings that display rules don't have. `usual` is the value without an effect. */
const IGNORED_SETTINGS: readonly [key: string, label: string, usual?: number][] = [
  ['placement', '作用位置'],
  ['minDepth', '最小深度', 0],
  ['maxDepth', '最大深度', 0],
  ['runOnEdit', '编辑时运行'],
  ['substituteRegex', '宏替换模式', 0],
  ['trimStrings', '裁剪字符串'],
]

const isUnused = (value: unknown, usual: number | undefined) =>
  isAbsent(value) ||
  value === false ||
  (Array.isArray(value) && value.length === 0) ||
  (typeof value === 'number' && (value < 0 || value === usual))

/** Users often copy more than the script itself. */
function extractJsonText(text: string): string {
  const clean = text.replaceAll('\ufeff', '').trim()
  const start = clean.search(/[{[]/)
  const end = start < 0 ? -1 : clean.lastIndexOf(clean[start] === '{' ? '}' : ']')
  return start < end ? clean.slice(start, end + 1) : clean
}

/** The input can be one script, a list, a settings file or a character card with scripts. */
function findScriptList(value: unknown): readonly unknown[] {
  if (Array.isArray(value)) return value
  const object = asJsonObject(value)
  if (!object) return []
  const listIn = (holder: unknown) => {
    const list = asJsonObject(holder)?.regex_scripts ?? asJsonObject(holder)?.regexScripts
    return Array.isArray(list) ? list : undefined
  }
  const data = asJsonObject(object.data)
  return listIn(object) ?? listIn(object.extensions) ?? listIn(data) ?? listIn(data?.extensions) ?? [object]
}

/** Reads "/pattern/flags". Any other text is only a pattern. */
function readPattern(source: string): { pattern: string; flags: string } {
  const end = source.lastIndexOf('/')
  if (!source.startsWith('/') || end === 0) return { pattern: source, flags: '' }
  return { pattern: source.slice(1, end).replaceAll('\\/', '/'), flags: source.slice(end + 1) }
}

function readScript(script: JsonObject): DisplayRule | undefined {
  const { pattern, flags } = readPattern(textOf(script.findRegex ?? script.regex).trim())
  if (!pattern) return undefined
  const replacement = textOf(script.replaceString ?? script.replacement)
  return {
    scriptName: textOf(script.scriptName),
    findRegex: pattern,
    regexFlags: textOf(script.flags).trim() || flags || 'g',
    replaceWith: replacement.replace(/\$(\d{1,2})/g, '{{$1}}'),
    applyToAi: true,
    applyToUser: false,
    applyPhase: script.promptOnly === true ? 'PROMPT' : script.markdownOnly === true ? 'DISPLAY' : 'BOTH',
    enabled: script.disabled !== true,
  }
}

/** Reads regex scripts that were exported from other chat apps. Throws only if the text isn't JSON. */
export function parseTavernRegexScripts(text: string): TavernImportResult {
  const rules: DisplayRule[] = []
  const ignored = new Set<string>()
  for (const element of findScriptList(JSON.parse(extractJsonText(text)))) {
    const script = asJsonObject(element)
    const rule = script && readScript(script)
    if (!rule) continue
    rules.push(rule)
    for (const [key, label, usual] of IGNORED_SETTINGS) if (!isUnused(script[key], usual)) ignored.add(label)
  }
  return { rules, ignored: [...ignored] }
}
