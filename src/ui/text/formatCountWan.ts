/** 9999, 1.0万, 12万: the format of counts on the phone's pages. */
export function formatCountWan(count: number): string {
  const share = count / 10_000
  return share < 1 ? String(count) : `${share.toFixed(share < 10 ? 1 : 0)}万`
}
