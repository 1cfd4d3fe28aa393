import { type Page, usePage } from '@/core/router'

const unsaved = new WeakMap<Page, Map<string, unknown>>()

/**
 * What was written in a sheet that was closed without saving, perhaps by a slip. It is there when the sheet opens again
 * over the same page.
 */
export function useUnsaved<T>(key: string) {
  const page = usePage()
  const drafts = unsaved.get(page) ?? new Map<string, unknown>()
  unsaved.set(page, drafts)
  return {
    find: () => drafts.get(key) as T | undefined,
    keep: (draft: T) => void drafts.set(key, draft),
    drop: () => void drafts.delete(key),
  }
}
