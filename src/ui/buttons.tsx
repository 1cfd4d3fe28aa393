import type { CSSProperties, ReactNode } from 'react'
import styles from './buttons.module.css'
import { Icon, type IconName } from './Icon'
import { Spinner } from './Spinner'

/** Called without the click event, so that the `close` of a sheet can be handed over as it is. */
type Action = (() => void) | undefined

interface ButtonProps {
  label: string
  /** none: the button is shown faded and ignores taps */
  onTap?: Action
  /** working: a ring in place of the label, and no second tap */
  busy?: boolean
  height?: number
  testId?: string
}

interface PrimaryButtonProps extends ButtonProps {
  /** a plain ground in place of the accent gradient */
  color?: string
  glow?: boolean
}

/** The one main action of a page or sheet: a full-width capsule. */
export function PrimaryButton({ label, onTap, busy, height = 48, testId, color, glow = true }: PrimaryButtonProps) {
  const enabled = onTap !== undefined && !busy
  return (
    <button
      type="button"
      className={styles.primary}
      style={{ height, background: color, '--glow': color ?? 'var(--accent)' } as CSSProperties}
      data-glow={glow && enabled ? '' : undefined}
      disabled={!enabled}
      aria-label={label}
      aria-busy={busy}
      data-testid={testId}
      onClick={() => onTap?.()}
    >
      {busy ? <Spinner size={18} color="#fff" /> : <span className={styles.label}>{label}</span>}
    </button>
  )
}

interface SecondaryButtonProps extends ButtonProps {
  icon?: IconName
  /** takes the full width; otherwise it is as wide as its content */
  expand?: boolean
  color?: string
}

export function SecondaryButton(props: SecondaryButtonProps) {
  const { label, onTap, busy, height = 48, testId, icon, expand = true, color = 'var(--text)' } = props
  return (
    <button
      type="button"
      className={styles.secondary}
      style={{ height, color }}
      data-expand={expand ? '' : undefined}
      disabled={onTap === undefined || busy}
      aria-label={label}
      aria-busy={busy}
      data-testid={testId}
      onClick={() => onTap?.()}
    >
      {busy ? (
        <Spinner size={18} color="currentColor" />
      ) : (
        <>
          {icon && <Icon name={icon} size={18} />}
          <span className={styles.label}>{label}</span>
        </>
      )}
    </button>
  )
}

interface TextButtonProps extends ButtonProps {
  color?: string
}

/** Words that can be tapped: the actions of dialogs and small side ways. */
export function TextButton({ label, onTap, busy, height = 40, color = 'var(--accent)', testId }: TextButtonProps) {
  return (
    <button
      type="button"
      className={styles.text}
      style={{ height, color }}
      disabled={onTap === undefined || busy}
      aria-label={label}
      aria-busy={busy}
      data-testid={testId}
      onClick={() => onTap?.()}
    >
      {busy ? <Spinner size={18} color="currentColor" /> : label}
    </button>
  )
}

interface IconButtonProps {
  icon: IconName
  /** its name for screen readers and as a tooltip */
  label: string
  onTap?: Action
  /** the picture's size; the button itself is never smaller than a finger */
  size?: number
  color?: string
  testId?: string
}

export function IconButton({ icon, label, onTap, size = 24, color, testId }: IconButtonProps) {
  return (
    <button
      type="button"
      className={styles.icon}
      style={{ color }}
      disabled={onTap === undefined}
      aria-label={label}
      title={label}
      data-testid={testId}
      onClick={() => onTap?.()}
    >
      <Icon name={icon} size={size} />
    </button>
  )
}

interface GradientActionButtonProps {
  label: string
  icon: IconName
  onTap?: Action
  busy?: boolean
  width?: number | string
  height?: number
  testId?: string
}

/** A glowing button with an icon that gives way under the finger. */
export function GradientActionButton(props: GradientActionButtonProps) {
  const { label, icon, onTap, busy, width = '100%', height = 50, testId } = props
  return (
    <button
      type="button"
      className={styles.gradient}
      style={{ width, height }}
      disabled={onTap === undefined || busy}
      aria-label={label}
      aria-busy={busy}
      data-testid={testId}
      onClick={() => onTap?.()}
    >
      {busy ? (
        <Spinner size={22} color="#fff" />
      ) : (
        <>
          <Icon name={icon} size={18} />
          <span className={styles.label}>{label}</span>
        </>
      )}
    </button>
  )
}

/** Anything that can be tapped but looks like something else: a card, a picture, a row. */
export function Tappable(props: {
  onTap?: Action
  children: ReactNode
  label?: string
  className?: string
  style?: CSSProperties
  testId?: string
}) {
  return (
    <button
      type="button"
      className={props.className ? `${styles.tappable} ${props.className}` : styles.tappable}
      style={props.style}
      disabled={props.onTap === undefined}
      aria-label={props.label}
      data-testid={props.testId}
      onClick={() => props.onTap?.()}
    >
      {props.children}
    </button>
  )
}
