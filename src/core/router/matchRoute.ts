import { parse } from 'regexparam'
import type { RouteEntry, RouteState } from './types'

export interface RouteMatch {
  readonly entry: RouteEntry
  /** Path and query, as in the address. */
  readonly location: string
  readonly state: Omit<RouteState, 'args' | 'pageKey'>
}

function decodeSegment(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** Finds the first entry whose pattern fits the whole path, following redirects; `missing` serves the rest. */
export function createMatcher(entries: readonly RouteEntry[], missing: RouteEntry) {
  const table = entries.map((entry) => ({ entry, ...parse(entry.pattern) }))
  return function match(location: string): RouteMatch {
    // Only path and query are used, so that no text can lead to another host.
    const url = new URL(location.replace(/^[/\\]+/, '/'), 'http://app')
    const query = Object.fromEntries(url.searchParams)
    for (const { entry, pattern, keys } of table) {
      const hit = pattern.exec(url.pathname)
      if (!hit) continue
      if (entry.redirect) return match(entry.redirect)
      const params = Object.fromEntries(keys.map((key, i) => [key, decodeSegment(hit[i + 1] ?? '')]))
      return { entry, location: url.pathname + url.search, state: { path: url.pathname, query, params } }
    }
    return { entry: missing, location: url.pathname + url.search, state: { path: url.pathname, query, params: {} } }
  }
}
