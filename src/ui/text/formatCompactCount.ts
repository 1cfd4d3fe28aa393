/** 999, 1.0k, 12.3w: counts as they stand on cards. */
export function formatCompactCount(count: number): string {
  if (count > 9999) return `${(count / 10000).toFixed(1)}w`
  if (count < 1000) return String(count)
  return `${(count / 1000).toFixed(1)}k`
}
