/*
 * Opens a bottom sheet with an hour wheel and a minute wheel and resolves to the chosen time. The
 * text is parsed once into state, and each wheel scrolls to its number when it mounts. From then
 * on the scroll position leads: clicks and arrow keys only scroll, and the scroll handler reports
 * the number at the mark. Confirming passes the formatted time to onClose, while cancelling passes
 * nothing.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { haptic } from '@/platform/phone'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { twoDigits } from '@/ui/text/times'
import styles from './TimePicker.module.css'

interface TimePickerProps {
  title: string
  /** "HH:mm". The picker starts at eight if it can't be read. */
  time: string
}

/**
 * In pixels. Positions are turned into numbers and back with it, so the rows in the stylesheet
 * must have the same height.
 */
const ROW_HEIGHT = 44

/**
 * Text that isn't a whole number gives the fallback, and a number outside the range moves to the
 * nearest end: "25:75" becomes 23:59, and "7" alone becomes 7:00.
 */
const clamp = (text: string | undefined, fallback: number, most: number) =>
  text && /^\s*[+-]?\d+\s*$/.test(text) ? Math.min(Math.max(Number(text), 0), most) : fallback

function parseClockTime(time: string): { hour: number; minute: number } {
  const [hour, minute] = time.trim().split(':')
  return { hour: clamp(hour, 8, 23), minute: clamp(minute, 0, 59) }
}

interface WheelProps {
  label: string
  count: number
  value: number
  onChange: (value: number) => void
}

/** A column of numbers to scroll. The one that stops at the mark is chosen. */
function Wheel({ label, count, value, onChange }: WheelProps) {
  const box = useRef<HTMLDivElement>(null)
  // Only the opening value sets the position. Scrolling again for each later value would disturb
  // the movement that produced it.
  const first = useRef(value)
  useLayoutEffect(() => void box.current?.scrollTo(0, first.current * ROW_HEIGHT), [])
  const roll = (to: number) => box.current?.scrollTo({ top: to * ROW_HEIGHT, behavior: 'smooth' })
  return (
    <div
      ref={box}
      className={styles.wheel}
      role="spinbutton"
      tabIndex={0}
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={count - 1}
      aria-valuenow={value}
      onScroll={({ currentTarget }) => {
        // An offset of 100 is 2.27 rows and gives 2. The limits matter where a browser lets the
        // content bounce past its ends.
        const next = Math.min(Math.max(Math.round(currentTarget.scrollTop / ROW_HEIGHT), 0), count - 1)
        // Many scroll events fall on the same row; without this each would vibrate and update the
        // state.
        if (next === value) return
        haptic('selection')
        onChange(next)
      }}
      onKeyDown={(event) => {
        const step = { ArrowUp: -1, ArrowDown: 1 }[event.key]
        if (!step) return
        event.preventDefault()
        // The value isn't set here: it follows from the scroll events. A step past either end
        // stops at the scroll range.
        roll(value + step)
      }}
    >
      {Array.from({ length: count }, (_, number) => (
        // biome-ignore lint/a11y/noStaticElementInteractions: the wheel is the control
        // biome-ignore lint/a11y/useKeyWithClickEvents: it takes the arrow keys
        <span key={twoDigits(number)} data-chosen={number === value ? '' : undefined} onClick={() => roll(number)}>
          {twoDigits(number)}
        </span>
      ))}
    </div>
  )
}

function TimePicker({ title, time, onClose }: TimePickerProps & { onClose: (time?: string) => void }) {
  const [{ hour, minute }, setTime] = useState(() => parseClockTime(time))
  return (
    <AppBottomSheet title={title} testId="time-picker">
      <div className={styles.wheels}>
        <Wheel label="时" count={24} value={hour} onChange={(next) => setTime((now) => ({ ...now, hour: next }))} />
        <span className={styles.colon}>:</span>
        <Wheel label="分" count={60} value={minute} onChange={(next) => setTime((now) => ({ ...now, minute: next }))} />
      </div>
      <div className={styles.buttons}>
        <SecondaryButton label="取消" onTap={() => onClose()} />
        <PrimaryButton label="确定" onTap={() => onClose(`${twoDigits(hour)}:${twoDigits(minute)}`)} />
      </div>
    </AppBottomSheet>
  )
}

/** Lets the user choose a time of day. Resolves to "HH:mm", or to undefined. */
export const pickTime = (picker: TimePickerProps): Promise<string | undefined> =>
  showAppSheet<string>(({ close }) => <TimePicker {...picker} onClose={close} />)
