/** Puts a text on the clipboard; false when the phone doesn't allow it. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return copyFromField(text)
  }
}

/** The old way, for pages without TLS and web views that don't allow the new one. */
function copyFromField(text: string): boolean {
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true
  field.style.cssText = 'position:fixed;top:0;opacity:0'
  const focused = document.activeElement
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  if (focused instanceof HTMLElement) focused.focus({ preventScroll: true })
  return isCopied
}

/**
 * The text on the clipboard; empty when the phone doesn't allow reading it. With `isUnasked` it is only read if the
 * user has allowed that before, so that the browser doesn't ask for permission out of nowhere.
 */
export async function readClipboard(isUnasked = false): Promise<string> {
  try {
    if (isUnasked) {
      // missing in TypeScript's list, because not all browsers have it
      const name = 'clipboard-read' as PermissionName
      if ((await navigator.permissions.query({ name })).state !== 'granted') return ''
    }
    return await navigator.clipboard.readText()
  } catch {
    return ''
  }
}
