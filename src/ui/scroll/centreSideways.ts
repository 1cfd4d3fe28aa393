/** Scrolls a row sideways until one of its children stands in the middle, or as near to it as the row's ends allow. */
export function centreSideways(row: HTMLElement | null, child: HTMLElement | null | undefined) {
  if (!row || !child) return
  row.scrollTo({ left: child.offsetLeft - (row.clientWidth - child.offsetWidth) / 2, behavior: 'smooth' })
}
