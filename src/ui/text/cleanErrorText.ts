/** The message of an error for users, without the name of its class. */
export function cleanErrorText(error: unknown, fallback = '操作失败，请稍后重试'): string {
  const raw = error instanceof Error ? error.message : String(error ?? '')
  const text = /ApiException\([^)]*\):\s*(.*)$/.exec(raw)?.[1] ?? raw
  return text.trim().replace(/^Exception(?::\s*|$)/, '') || fallback
}
