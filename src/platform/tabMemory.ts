/**
 * What this tab of the browser keeps over a reload, and no longer: for where somebody was and what they had chosen, never
 * for what they wrote. Some browsers refuse to keep anything.
 */
export const tabMemory = {
  read(key: string): string | undefined {
    try {
      return sessionStorage.getItem(key) ?? undefined
    } catch {
      return undefined
    }
  },
  write(key: string, value: string) {
    try {
      sessionStorage.setItem(key, value)
    } catch {
      // then a reload begins at the start
    }
  },
}
