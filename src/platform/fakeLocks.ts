/** For tests: `navigator.locks` for several tabs in one process. */
export function fakeLocks() {
  const held = new Set<string>()
  return {
    async request(name: string, _options: unknown, use: (lock: object | null) => Promise<void> | undefined) {
      if (held.has(name)) return use(null)
      held.add(name)
      await use({})
      held.delete(name)
    },
    query: async () => ({ held: [...held].map((name) => ({ name })) }),
  }
}
