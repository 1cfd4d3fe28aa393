import type { TouchEvent } from 'react'

const isTextField = (element: Element | null) => element?.matches('input, textarea, [contenteditable]') ?? false

/** For a scrolling area: dragging it puts the keyboard away. Dragging inside the field itself moves its text. */
export const closeKeyboardOnDrag = {
  onTouchMove(event: TouchEvent) {
    const focused = document.activeElement
    if (focused instanceof HTMLElement && isTextField(focused) && !focused.contains(event.target as Node))
      focused.blur()
  },
}
