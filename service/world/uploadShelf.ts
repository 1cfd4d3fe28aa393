const MOST_BYTES = 512 * 2 ** 20

/** Keeps the latest uploaded files by their paths, up to a total size: one client could send thousands of them. */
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
