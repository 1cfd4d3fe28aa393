/**
 * Keeps values for this tab until it is closed, such as what the user has opened or chosen. Not for texts that the user has
 * written. Some browsers refuse to store anything.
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
