import type { DateFriend, DateLocation } from '../records/home'

export interface InvitationChoice {
  readonly friend: DateFriend
  readonly note: string
  /** What was booked, or would have been. */
  readonly booking: Booking
  /** Local time without a zone; nothing for "now". */
  readonly scheduledFor: string | undefined
}

export const LONGEST_NOTE = 120

/** Where a note waits that was not sent yet. */
export const notePlace = ({ code }: DateLocation) => `date note ${code}`

interface Slot {
  readonly hour: number
  readonly minute: number
  readonly label: string
}

export const SLOTS: readonly Slot[] = [
  { hour: 14, minute: 0, label: '14:00' },
  { hour: 16, minute: 0, label: '16:00' },
  { hour: 18, minute: 0, label: '18:00' },
  { hour: 19, minute: 30, label: '19:30' },
  { hour: 21, minute: 0, label: '21:00' },
]

/** A place among the slots of a day. */
export interface Booking {
  /** The midnight with which it begins: counted from today it would be another one when midnight passes. */
  readonly day: number
  readonly slot: number
}

const MINUTE = 60_000

/** The day after so many. */
export const dayAhead = (days: number, now = new Date()): number =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() + days).getTime()

export function momentOf({ day, slot }: Booking): Date {
  const { hour = 0, minute = 0 } = SLOTS[slot] ?? {}
  const moment = new Date(day)
  moment.setHours(hour, minute)
  return moment
}

/** Too soon, or over already. */
export const isSlotGone = (booking: Booking, now = new Date()): boolean =>
  momentOf(booking).getTime() <= now.getTime() + 5 * MINUTE

/** The first slot that is still more than a few minutes away; tomorrow's first one in the evening. */
export function firstBooking(now = new Date()): Booking {
  const soon = now.getTime() + 6 * MINUTE
  const today = dayAhead(0, now)
  const slot = SLOTS.findIndex((_, place) => momentOf({ day: today, slot: place }).getTime() > soon)
  return slot < 0 ? { day: dayAhead(1, now), slot: 0 } : { day: today, slot }
}
