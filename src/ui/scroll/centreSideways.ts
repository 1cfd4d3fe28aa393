/** Scrolls a row sideways until one of its children is in the middle, or as near to it as possible. */
export function centreSideways(row: HTMLElement | null, child: HTMLElement | null | undefined) {
  if (!row || !child) return
  row.scrollTo({ left: child.offsetLeft - (row.clientWidth - child.offsetWidth) / 2, behavior: 'smooth' })
}
