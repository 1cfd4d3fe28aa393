/**
 * Whether a pattern can take minutes for a few dozen characters. This happens if a repeated group can divide the same
 * text in several ways, as in "(a+)+" or "(a|aa)*". Some harmless patterns are reported, too, but no dangerous one is
 * missed.
 */
export function mayTakeForever(pattern: string): boolean {
  /** For each open group: whether it contains a repetition or a choice. */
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
      // the question mark of "(?:" isn't a repetition
      if (pattern[at + 1] === '?') at++
    } else if (sign === ')') {
      const isVaried = groups.pop() ?? false
      if (isVaried && /^(?:[*+]|\{\d+,\d*\}|\{\d\d+\})/.test(pattern.slice(at + 1))) return true
      if (isVaried) note()
    } else if (sign === '|' || sign === '*' || sign === '+' || sign === '?' || sign === '{') note()
  }
  return false
}
