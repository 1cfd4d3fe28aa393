import { type ComponentProps, type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef } from 'react'

const growsByItself = () => CSS.supports('field-sizing', 'content')

/**
 * A `<textarea>` that is as high as its text, also in browsers without `field-sizing`, such as most versions of Safari.
 */
export function GrowingField({ ref, ...props }: ComponentProps<'textarea'> & { ref?: Ref<HTMLTextAreaElement> }) {
  const field = useRef<HTMLTextAreaElement>(null)
  useImperativeHandle(ref, () => field.current as HTMLTextAreaElement, [])

  // with `autoFocus` browsers put the caret before the text
  useLayoutEffect(() => {
    const { current } = field
    if (props.autoFocus && current?.selectionEnd === 0)
      current.setSelectionRange(current.value.length, current.value.length)
  }, [props.autoFocus])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the height follows the text
  useLayoutEffect(() => {
    if (field.current && !growsByItself()) fitHeight(field.current)
  }, [props.value])

  useEffect(() => {
    const element = field.current
    if (!element || growsByItself()) return
    let width = element.clientWidth
    const observer = new ResizeObserver(() => {
      if (element.clientWidth === width) return
      width = element.clientWidth
      // in the next frame, because resizing the observed element at once is reported as an error
      requestAnimationFrame(() => fitHeight(element))
    })
    observer.observe(element)
    return () => observer.disconnect()
  }, [])

  return <textarea {...props} ref={field} />
}

/**
 * Measures a copy of the field. Shrinking the field itself would make the page shorter for a moment, and users near its
 * end would lose their place.
 */
export function fitHeight(field: HTMLTextAreaElement) {
  if (!field.value) {
    field.style.height = ''
    return
  }
  const copy = field.cloneNode() as HTMLTextAreaElement
  copy.value = field.value
  copy.ariaHidden = 'true'
  Object.assign(copy.style, {
    position: 'absolute',
    visibility: 'hidden',
    width: `${field.offsetWidth}px`,
    height: '0',
    minHeight: '0',
  })
  field.after(copy)
  const height = copy.scrollHeight + field.offsetHeight - field.clientHeight
  copy.remove()
  field.style.height = `${height}px`
}
