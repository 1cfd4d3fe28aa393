const canDial = () => /Android|iPhone|iPad/.test(navigator.userAgent)

/** Opens the phone's dialler with the number; false where there is none. */
export function openDialler(number: string): boolean {
  if (!canDial()) return false
  const link = document.createElement('a')
  link.href = `tel:${number.replace(/[^\d+*#,;-]/g, '')}`
  link.click()
  return true
}
