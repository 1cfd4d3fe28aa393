/** A key for each row: the service may send one id twice in a page. */
export function keysOf(ids: readonly string[]): string[] {
  const times = new Map<string, number>()
  return ids.map((id) => {
    const time = (times.get(id) ?? 0) + 1
    times.set(id, time)
    return `${id}:${time}`
  })
}
