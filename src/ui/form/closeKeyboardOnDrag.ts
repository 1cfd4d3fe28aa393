import type { TouchEvent } from 'react'

const isTextField = (element: Element | null) => element?.matches('input, textarea, [contenteditable]') ?? false

/**
 * Handlers for a scrolling area: dragging it closes the keyboard, except in the text field itself, where that scrolls
 * the text.
 */
export const closeKeyboardOnDrag = {
  onTouchMove(event: TouchEvent) {
    const focused = document.activeElement
    if (focused instanceof HTMLElement && isTextField(focused) && !focused.contains(event.target as Node))
      focused.blur()
  },
}
