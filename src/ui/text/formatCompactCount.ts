/** 999, 1.0k, 12.3w: the format of counts on cards. Some pages use other units. */
export function formatCompactCount(count: number, thousand = 'k', tenThousand = 'w'): string {
  if (count > 9999) return `${(count / 10000).toFixed(1)}${tenThousand}`
  return count < 1000 ? String(count) : `${(count / 1000).toFixed(1)}${thousand}`
}
