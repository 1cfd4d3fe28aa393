import { expect, test, vi } from 'vitest'
import { followKeyboard } from './keyboard'

test('an open keyboard shrinks the app to the room above it and removes the safe area', () => {
  const view = Object.assign(new EventTarget(), { scale: 1, height: window.innerHeight, offsetTop: 0 })
  followKeyboard(view as unknown as VisualViewport)
  const resize = (height: number) => {
    view.height = height
    view.dispatchEvent(new Event('resize'))
    return [document.body.style.height, document.documentElement.style.getPropertyValue('--safe-bottom')]
  }
  const full = window.innerHeight
  const field = document.body.appendChild(document.createElement('input'))
  field.focus()
  const comeIntoView = vi.spyOn(field, 'scrollIntoView')
  expect(resize(full - 300)).toEqual([`${full - 300}px`, '0px'])
  expect(comeIntoView).toHaveBeenCalled()
  resize(380)
  expect(document.documentElement).toHaveAttribute('data-low')

  const comeBack = vi.spyOn(window, 'scrollTo')
  view.offsetTop = 120
  view.dispatchEvent(new Event('scroll'))
  expect(comeBack).toHaveBeenCalledExactlyOnceWith(0, 0)
  view.offsetTop = 0
  expect(resize(full)).toEqual(['', ''])
  expect(resize(600) && document.documentElement).not.toHaveAttribute('data-low')
})
