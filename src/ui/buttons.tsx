import type { CSSProperties, ReactNode } from 'react'
import styles from './buttons.module.css'
import { Icon, type IconName } from './Icon'
import { Spinner } from './Spinner'

/** Called without the click event, so that the `close` of a sheet can be handed over as it is. */
type Action = (() => void) | undefined

interface ButtonProps {
  label: string
  /** undefined: the button is faded and ignores taps */
  onTap?: Action
  /** shows a spinner instead of the content and ignores taps */
  busy?: boolean
  /** stands beside the spinner, for a wide button whose work takes a while */
  busyLabel?: string
  height?: number
  testId?: string
}

interface ActionButtonProps extends Omit<ButtonProps, 'height'> {
  /** the size of the spinner */
  spinnerSize?: number
  /** a tooltip */
  title?: string
  className?: string
  style?: CSSProperties
  children: ReactNode
}

/** The behaviour of every button that can be busy. Its look is defined by the caller. It keeps its size while busy. */
export function ActionButton(props: ActionButtonProps) {
  const { label, onTap, busy = false, busyLabel, testId, spinnerSize = 18, title, className, style, children } = props
  return (
    <button
      type="button"
      className={`${styles.action} ${className ?? ''}`}
      style={style}
      disabled={onTap === undefined || busy}
      aria-label={(busy && busyLabel) || label}
      aria-busy={busy}
      title={title}
      data-testid={testId}
      onClick={() => onTap?.()}
    >
      {children}
      {busy && (
        <span className={styles.ring}>
          <Spinner size={spinnerSize} color="currentColor" />
          {busyLabel}
        </span>
      )}
    </button>
  )
}

interface PrimaryButtonProps extends ButtonProps {
  icon?: IconName
  /** a plain background instead of the accent gradient */
  color?: string
  glow?: boolean
}

/** The one main action of a page or sheet: a full-width capsule. */
export function PrimaryButton({ height = 48, icon, color, glow = true, ...action }: PrimaryButtonProps) {
  return (
    <ActionButton
      {...action}
      className={glow ? `${styles.primary} ${styles.glowing}` : styles.primary}
      style={{ height, minHeight: height, background: color, '--glow': color ?? 'var(--accent)' } as CSSProperties}
    >
      {icon && <Icon name={icon} size={18} />}
      <span className={styles.label}>{action.label}</span>
    </ActionButton>
  )
}

interface SecondaryButtonProps extends ButtonProps {
  icon?: IconName
  /** takes the full width; otherwise it is as wide as its content */
  expand?: boolean
  color?: string
}

export function SecondaryButton({ height = 48, icon, expand = true, color, ...action }: SecondaryButtonProps) {
  return (
    <ActionButton
      {...action}
      className={expand ? `${styles.secondary} ${styles.wide}` : styles.secondary}
      style={{ height, minHeight: height, color }}
    >
      {icon && <Icon name={icon} size={18} />}
      <span className={styles.label}>{action.label}</span>
    </ActionButton>
  )
}

interface TextButtonProps extends ButtonProps {
  icon?: IconName
  color?: string
  /** with a background in its color, for the answer that does something */
  filled?: boolean
}

/** A button that looks like text: the actions of dialogs, and less important ones on pages. */
export const TextButton = ({ height = 40, icon, color, filled, ...action }: TextButtonProps) => (
  <ActionButton
    {...action}
    className={styles.text}
    style={
      filled ? { height, background: color ?? 'var(--accent-gradient)', color: 'var(--on-accent)' } : { height, color }
    }
  >
    {icon && <Icon name={icon} size={16} />}
    <span>{action.label}</span>
  </ActionButton>
)

interface IconButtonProps extends Omit<ButtonProps, 'height'> {
  icon: IconName
  /** for screen readers and the tooltip */
  label: string
  /** the size of the icon; the button itself is always large enough for a finger */
  size?: number
  color?: string
}

export const IconButton = ({ icon, size = 24, color, ...action }: IconButtonProps) => (
  <ActionButton {...action} title={action.label} className={styles.icon} style={{ color }}>
    <Icon name={icon} size={size} />
  </ActionButton>
)

interface GradientActionButtonProps extends ButtonProps {
  icon: IconName
  width?: number | string
}

/** A glowing button with an icon that shrinks a little when pressed. */
export const GradientActionButton = (props: GradientActionButtonProps) => {
  const { icon, width = '100%', height = 50, ...action } = props
  return (
    <ActionButton {...action} spinnerSize={22} className={styles.gradient} style={{ width, height }}>
      <Icon name={icon} size={18} />
      <span className={styles.label}>{action.label}</span>
    </ActionButton>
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
