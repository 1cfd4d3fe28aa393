const MOST_BYTES = 512 * 2 ** 20

/** The latest files that people have sent, by their paths. Whoever may send one may send a thousand. */
export function uploadShelf(mostBytes = MOST_BYTES) {
  const files = new Map<string, Blob>()
  let sum = 0
  return {
    get: (path: string) => files.get(path),
    remove(path: string) {
      sum -= files.get(path)?.size ?? 0
      files.delete(path)
    },
    set(path: string, file: Blob) {
      files.set(path, file)
      sum += file.size
      for (const [oldest, { size }] of files) {
        if (sum <= mostBytes) return
        files.delete(oldest)
        sum -= size
      }
    },
  }
}
