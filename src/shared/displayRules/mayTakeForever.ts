/**
 * Whether a pattern can keep a phone busy for minutes with a few dozen signs: a repeated group that can divide the same
 * text in several ways, as in "(a+)+" or "(a|aa)*". It may suspect harmless ones, but lets none of these pass.
 */
export function mayTakeForever(pattern: string): boolean {
  /** For each open group: whether something in it repeats or offers a choice. */
  const groups: boolean[] = [false]
  const note = () => {
    groups[groups.length - 1] = true
  }
  for (let at = 0; at < pattern.length; at++) {
    const sign = pattern[at]
    if (sign === '\\') at++
    else if (sign === '[') {
      for (at++; at < pattern.length && pattern[at] !== ']'; at++) if (pattern[at] === '\\') at++
    } else if (sign === '(') {
      groups.push(false)
      // the question mark of "(?:" and its like repeats nothing
      if (pattern[at + 1] === '?') at++
    } else if (sign === ')') {
      const isVaried = groups.pop() ?? false
      if (isVaried && /^(?:[*+]|\{\d+,\d*\}|\{\d\d+\})/.test(pattern.slice(at + 1))) return true
      if (isVaried) note()
    } else if (sign === '|' || sign === '*' || sign === '+' || sign === '?' || sign === '{') note()
  }
  return false
}
