/** The sentence of a failure that people can read, without the name of its type. */
export function cleanErrorText(error: unknown, fallback = '操作失败，请稍后重试'): string {
  const raw = error instanceof Error ? error.message : String(error ?? '')
  const text = /ApiException\([^)]*\):\s*(.*)$/.exec(raw)?.[1] ?? raw
  return text.trim().replace(/^Exception(?::\s*|$)/, '') || fallback
}
