import type { CSSProperties } from 'react'
import styles from './fieldBorder.module.css'

/** The line around a text field, for the box that holds it: violet while somebody types, red on an error. */
export function roundedFieldBorder(radius: number): { className: string; style: CSSProperties } {
  return { className: styles.field ?? '', style: { '--field-round': `${radius}px` } as CSSProperties }
}
